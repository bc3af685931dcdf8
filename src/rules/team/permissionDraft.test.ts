import { expect, test } from "vitest";
import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import { applyDraft, findConflicts, matchesStored, updateDraft } from "./permissionDraft";

const revoked = (module: PermissionOverrideEntry["module"]): PermissionOverrideEntry => ({
  module,
  action: "view",
  effect: "revoke",
});

test("a draft contains only the user's own changes, and reports conflicting ones once", () => {
  const stored = [revoked("clients"), revoked("task")];
  const [clients, task] = stored;
  // The user revokes "view" for leads and restores it for tasks.
  const draft = updateDraft({}, stored, [clients, revoked("leads")]);
  const byColleague = [task, revoked("invoices")];
  expect(applyDraft(byColleague, draft)).toEqual([revoked("invoices"), revoked("leads")]);
  expect(findConflicts(draft, byColleague)).toEqual({});
  expect(applyDraft(stored, {})).toEqual(stored);
  const setBack = updateDraft(draft, applyDraft(stored, draft), stored);
  expect([draft, setBack].map((each) => matchesStored(each, stored))).toEqual([false, true]);

  // Another user has changed the permission for leads as well.
  const granted = { ...revoked("leads"), effect: "grant", scope: "all" } as const;
  const conflicts = findConflicts(draft, [...stored, granted]);
  expect(conflicts).toEqual({ "leads:view": { original: granted, edited: revoked("leads") } });
  expect(findConflicts({ ...draft, ...conflicts }, [...stored, granted])).toEqual({});
});
