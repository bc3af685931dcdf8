import { expect, test } from "vitest";
import type { AuditLogEntry } from "@/contract/auditLog";
import { summaryOf } from "./summaryOf";

test.each([
  ["added the client Silk House", "client.created", "client", "added the client Silk House"],
  ["", "invoice.followUpCreated", "invoiceFollowUp", "Follow up created invoice follow up"],
  [null, "signedIn", "staff", "Signed in staff"],
])("the summary %j of a log entry with %s and %s is shown as %s", (summary, action, entityType, read) => {
  expect(summaryOf({ summary, action, entityType } as AuditLogEntry)).toBe(read);
});
