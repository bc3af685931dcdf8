import { expect, test } from "vitest";
import { failOnMissingMembers } from "./missingMembers";
import { deserialize, serialize } from "./serialize";

test("channels support dates, bytes, maps and sets, but no functions or files", () => {
  const value = {
    note: undefined,
    rate: Number.NaN,
    due: new Date("2026-07-31T00:00:00.000Z"),
    file: new Uint8Array([0, 127, 255]),
    rows: [undefined, null, new Map([["a", new Set([1])]])],
    plain: { text: '"quoted"\u2028₹', list: [1, true] },
  };
  expect(deserialize(serialize(value))).toStrictEqual(value);
  expect(deserialize(serialize(value.plain))).toStrictEqual(value.plain);
  for (const unsupported of [() => {}, new Blob(["a file"])])
    expect(() => serialize({ unsupported })).toThrow("could not be cloned");
});

test("calling a missing member throws an error with its full name", () => {
  const shell = failOnMissingMembers("shell", {
    openExternal: () => "opened",
  }) as unknown as typeof Electron.shell;
  expect(shell.openExternal("https://example.com")).toBe("opened");
  expect(() => shell.beep()).toThrow("has no shell.beep.");
  const electron = failOnMissingMembers("electron", {}) as unknown as typeof Electron.CrossProcessExports;
  expect(() => electron.desktopCapturer.getSources({ types: [] })).toThrow(
    "electron.desktopCapturer.getSources",
  );
});
