import { isDate } from "./dates";
import type { RegisterCheck } from "./model";

/** Gathers what the checks of an entry find, in the order in which they run. */
export function counter() {
  const out: RegisterCheck[] = [];
  const add = (lv: RegisterCheck["lv"], m: string) => {
    out.push({ lv, m });
  };
  return {
    out,
    bad: (m: string) => add("bad", m),
    warn: (m: string) => add("warn", m),
    info: (m: string) => add("info", m),
    /** Tells when the first of two steps is dated after the second. */
    before(first: unknown, second: unknown, message: string, level: RegisterCheck["lv"] = "warn") {
      if (isDate(first) && isDate(second) && first > second) add(level, message);
    },
  };
}
export type CheckCollector = ReturnType<typeof counter>;
