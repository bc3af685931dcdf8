import { expect, test } from "vitest";
import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import { cellState, cycleCell, type RoleDefaults } from "./permissionOverrides";

const cell = { module: "clients", action: "view" } as const;
const other: PermissionOverrideEntry = { module: "agents", action: "manage", effect: "revoke" };

test.each<[string, RoleDefaults, PermissionOverrideEntry[], string[]]>([
  ["the role grants", { "clients:view": "all" }, [], ["grant all", "revoke", "grant all"]],
  ["the role doesn't grant", { "clients:edit": "all" }, [], ["blank", "grant own", "revoke", "blank"]],
  [
    "was granted with a scope of its own",
    {},
    [{ ...cell, effect: "grant", scope: "team" }],
    ["grant team", "revoke", "blank"],
  ],
])("clicks change a permission that %s, and no other overrides", (_title, defaults, stored, expected) => {
  let overrides = [other, ...stored];
  for (const [click, shown] of expected.entries()) {
    if (click > 0) overrides = cycleCell(overrides, cell, defaults);
    expect(Object.values(cellState(overrides, cell, defaults)).join(" ")).toBe(shown);
  }
  expect(overrides).toEqual([other]);
});
