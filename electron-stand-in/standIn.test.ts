import { expect, test } from "vitest";
import { named } from "./lacking";
import { pack, unpack } from "./wire";

test("a channel carries what a structured clone can hold, and refuses the rest", () => {
  const value = {
    note: undefined,
    rate: Number.NaN,
    due: new Date("2026-07-31T00:00:00.000Z"),
    file: new Uint8Array([0, 127, 255]),
    rows: [undefined, null, new Map([["a", new Set([1])]])],
    plain: { text: '"quoted"\u2028₹', list: [1, true] },
  };
  expect(unpack(pack(value))).toStrictEqual(value);
  expect(unpack(pack(value.plain))).toStrictEqual(value.plain);
  for (const refused of [() => {}, new Blob(["a file"])])
    expect(() => pack({ refused })).toThrow("could not be cloned");
});

test("a member that the stand-in lacks fails by its name, however deep", () => {
  const shell = named("shell", { openExternal: () => "opened" }) as unknown as typeof Electron.shell;
  expect(shell.openExternal("https://example.com")).toBe("opened");
  expect(() => shell.beep()).toThrow("has no shell.beep.");
  const electron = named("electron", {}) as unknown as typeof Electron.CrossProcessExports;
  expect(() => electron.desktopCapturer.getSources({ types: [] })).toThrow(
    "electron.desktopCapturer.getSources",
  );
});
