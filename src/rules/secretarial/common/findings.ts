import { isDate } from "./dates";
import type { RegisterCheck } from "./model";

/** Collects the findings of a register's checks in `out`, in the order in which they are added. */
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
    /** Adds a finding if the date `first` is later than the date `second`. */
    before(first: unknown, second: unknown, message: string, level: RegisterCheck["lv"] = "warn") {
      if (isDate(first) && isDate(second) && first > second) add(level, message);
    },
  };
}
export type CheckCollector = ReturnType<typeof counter>;
