import { expect, test } from "vitest";
import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import { draftAfter, withDraft } from "./permissionDraft";

const revoked = (module: PermissionOverrideEntry["module"]): PermissionOverrideEntry => ({
  module,
  action: "view",
  effect: "revoke",
});

test("a draft changes what the user touched, and keeps what a colleague did meanwhile", () => {
  const stored = [revoked("clients"), revoked("task")];
  const [clients] = stored;
  // He revokes the leads, and gives the tasks back.
  const draft = draftAfter(new Map(), stored, [clients, revoked("leads")]);
  expect(withDraft([revoked("task"), revoked("invoices")], draft)).toEqual([
    revoked("invoices"),
    revoked("leads"),
  ]);
  expect(withDraft(stored, new Map())).toEqual(stored);
});
