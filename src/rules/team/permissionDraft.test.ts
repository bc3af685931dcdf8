import { expect, test } from "vitest";
import type { PermissionOverrideEntry } from "@/contract/permissionOverrides";
import { disputedIn, draftAfter, isAsStored, withDraft } from "./permissionDraft";

const revoked = (module: PermissionOverrideEntry["module"]): PermissionOverrideEntry => ({
  module,
  action: "view",
  effect: "revoke",
});

test("a draft changes what the user touched, and keeps what a colleague did meanwhile", () => {
  const stored = [revoked("clients"), revoked("task")];
  const [clients, task] = stored;
  // He revokes the leads, and gives the tasks back.
  const draft = draftAfter({}, stored, [clients, revoked("leads")]);
  const byColleague = [task, revoked("invoices")];
  expect(withDraft(byColleague, draft)).toEqual([revoked("invoices"), revoked("leads")]);
  expect(disputedIn(draft, byColleague)).toEqual({});
  expect(withDraft(stored, {})).toEqual(stored);
  const setBack = draftAfter(draft, withDraft(stored, draft), stored);
  expect([draft, setBack].map((each) => isAsStored(each, stored))).toEqual([false, true]);

  // Both have changed the leads. Once he knows, his own stands.
  const granted = { ...revoked("leads"), effect: "grant", scope: "all" } as const;
  const disputed = disputedIn(draft, [...stored, granted]);
  expect(disputed).toEqual({ "leads:view": { was: granted, is: revoked("leads") } });
  expect(disputedIn({ ...draft, ...disputed }, [...stored, granted])).toEqual({});
});
