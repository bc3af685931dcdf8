import { expect, test } from "vitest";
import { LruCache } from "./lruCache";

test("the value that was set the longest ago is removed when another value is added or grows", () => {
  const cache = new LruCache<string, string>(10);
  for (const key of ["tasks", "invoices", "payments"]) cache.set(key, key, 3);
  cache.set("tasks", "more tasks", 5);
  const left = () => ["tasks", "invoices", "payments"].map((key) => cache.get(key));
  cache.set("invoices", "too many", 11);
  expect([left(), cache.size]).toEqual([["more tasks", undefined, "payments"], 8]);
});
