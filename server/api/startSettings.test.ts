import { expect, test } from "vitest";
import { readStartSettings } from "./startSettings";

test.each([
  ["KAVLO_PORT", "70000"],
  ["KAVLO_FIRM_MEGABYTES_A_DAY", "40,000"],
  ["KAVLO_ACCESS_TOKEN_SECONDS", "15m"],
  ["KAVLO_CODES_IN_TEN_MINUTES", "0"],
  ["KAVLO_PORTAL_URL", "portal.firm.example"],
  ["KAVLO_PLATFORM_ADMINISTRATOR", "Asha Rao"],
  // Some tools that read a file of variables keep its quotation marks.
  ["KAVLO_SENDER_ADDRESS", '"office@firm.example"'],
])("the server doesn't start with %s=%s, and the error shows a valid value", (name, text) => {
  expect(() => readStartSettings({ [name]: text })).toThrow(`${name} must look like`);
});
