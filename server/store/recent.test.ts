import { expect, test } from "vitest";
import { Recent } from "./recent";

test("what wasn't used for longest makes room, also for what has grown", () => {
  const recent = new Recent<string, string>(10);
  for (const key of ["tasks", "invoices", "payments"]) recent.set(key, key, 3);
  recent.set("tasks", "more tasks", 5);
  const left = () => ["tasks", "invoices", "payments"].map((key) => recent.get(key));
  recent.set("invoices", "too many", 11);
  expect([left(), recent.size]).toEqual([["more tasks", undefined, "payments"], 8]);
});
