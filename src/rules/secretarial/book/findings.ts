import { isDate } from "./dates";
import type { RegisterCheck } from "./model";

/** Gathers what the checks of an entry find, in the order in which they run. */
export function counter() {
  const out: RegisterCheck[] = [];
  const add = (lv: RegisterCheck["lv"]) => (m: string) => {
    out.push({ lv, m });
  };
  return { out, bad: add("bad"), warn: add("warn"), info: add("info") };
}
export type Findings = ReturnType<typeof counter>;

/** The same, for steps that have an order. */
export function counter2() {
  const found = counter();
  return {
    ...found,
    /** Tells when the first step is dated after the second. */
    before(first: unknown, second: unknown, message: string, level: RegisterCheck["lv"] = "warn") {
      if (isDate(first) && isDate(second) && first > second) found[level](message);
    },
  };
}
