import { expect, test } from "vitest";
import { getCallerNetwork } from "./networks";

test.each([
  [undefined, undefined],
  ["203.0.113.7", "203.0.113.7"],
  ["198.51.100.1, 203.0.113.7", "203.0.113.7"],
  ["::ffff:203.0.113.7", "203.0.113.7"],
  ["2001:DB8:0:7:a:b:c:d", "2001:db8:0:7"],
  ["2001:db8:0:7::1", "2001:db8:0:7"],
  ["2001:db8::1", "2001:db8:0:0"],
])("a request with the forwarded addresses %j came from the network %j", (header, expected) => {
  expect(getCallerNetwork(header)).toBe(expected);
});
