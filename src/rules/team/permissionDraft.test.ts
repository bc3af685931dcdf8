import { expect, test } from "vitest";
import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import { applyDraft, findConflicts, matchesStored, updateDraft } from "./permissionDraft";

const revoked = (module: PermissionOverrideEntry["module"]): PermissionOverrideEntry => ({
  module,
  action: "view",
  effect: "revoke",
});

test("a draft changes what the user touched, and keeps what a colleague did meanwhile", () => {
  const stored = [revoked("clients"), revoked("task")];
  const [clients, task] = stored;
  // He revokes the leads, and gives the tasks back.
  const draft = updateDraft({}, stored, [clients, revoked("leads")]);
  const byColleague = [task, revoked("invoices")];
  expect(applyDraft(byColleague, draft)).toEqual([revoked("invoices"), revoked("leads")]);
  expect(findConflicts(draft, byColleague)).toEqual({});
  expect(applyDraft(stored, {})).toEqual(stored);
  const setBack = updateDraft(draft, applyDraft(stored, draft), stored);
  expect([draft, setBack].map((each) => matchesStored(each, stored))).toEqual([false, true]);

  // Both have changed the leads. Once he knows, his own stands.
  const granted = { ...revoked("leads"), effect: "grant", scope: "all" } as const;
  const conflicts = findConflicts(draft, [...stored, granted]);
  expect(conflicts).toEqual({ "leads:view": { original: granted, edited: revoked("leads") } });
  expect(findConflicts({ ...draft, ...conflicts }, [...stored, granted])).toEqual({});
});
