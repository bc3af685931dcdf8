import { expect, test } from "vitest";
import type { EmailMessage } from "@/contract/emailMessages";
import type { SidebarFolder } from "./folders";
import { displayPartyFor, matchesQuickFilter, type QuickFilter } from "./listedMessages";

const mail: EmailMessage = {
  id: "1",
  accountId: "1",
  folder: "INBOX",
  uid: 1,
  fromAddress: "ravi@iyer.example",
  toAddresses: "",
  subject: "",
  isRead: true,
  isFlagged: false,
  isImportant: false,
  hasAttachments: false,
};

test.each<[SidebarFolder, string, string]>([
  ["Sent", "Rekha Solanki <rekha@aarohan.example>, b@b.example", "Rekha Solanki"],
  ["Drafts", "rekha@aarohan.example", "rekha@aarohan.example"],
  ["Sent", "<rekha@aarohan.example>", "<rekha@aarohan.example>"],
  ["Sent", "", "ravi@iyer.example"],
  ["Starred", "rekha@aarohan.example", "ravi@iyer.example"],
])("in %s, a message to %j is listed as %s", (folder, toAddresses, expected) => {
  expect(displayPartyFor({ ...mail, toAddresses }, folder)).toBe(expected);
});

test.each<[QuickFilter, string | undefined, boolean]>([
  ["today", "2027-01-04T11:00:00Z", true],
  ["today", "2027-01-04T09:00:00Z", false],
  ["week", "2026-12-29T11:00:00Z", true],
  ["week", "2026-12-29T09:00:00Z", false],
  ["week", undefined, false],
  ["unread", "2027-01-05T09:00:00Z", false],
])("whether the filter %j matches a read message of %s: %s", (filter, sentAt, expected) => {
  expect(matchesQuickFilter({ ...mail, sentAt }, filter, Date.parse("2027-01-05T10:00:00Z"))).toBe(expected);
});
