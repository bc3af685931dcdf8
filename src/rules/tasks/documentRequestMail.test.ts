import { expect, test } from "vitest";
import {
  buildDocumentRequestMessage,
  createGeneratedMailParts,
  formatRequestDate,
  replaceGeneratedParts,
} from "./documentRequestMail";

const mail = {
  clientName: "Silk House",
  taskName: "GSTR-9",
  pending: [],
  staffName: "Asha Rao",
  hasPortal: true,
};

test("the mail contains the missing documents, the due date and the sender's name", () => {
  const body = buildDocumentRequestMessage({
    ...mail,
    dueDate: "2026-04-05",
    pending: ["Bank statements", "Purchase register"],
  });
  expect(body.split("\n")).toEqual([
    "Hi Silk House,",
    "To complete GSTR-9 by 05/04/2026, we need the following today:",
    "1. Bank statements",
    "2. Purchase register",
    "",
    "Click the button below to submit these documents directly.",
    "",
    "Delays may impact timelines and could attract regulatory late fees (where applicable).",
    "",
    "Thanks for the quick action.",
    "",
    "Regards,",
    "Asha Rao",
  ]);
});

test("the mail can be written without a due date, documents or the client portal", () => {
  const [, purpose, first] = buildDocumentRequestMessage(mail).split("\n");
  expect([purpose, first]).toEqual([
    "To complete GSTR-9, we need the following today:",
    "1. (no pending documents)",
  ]);
  const withoutPortal = buildDocumentRequestMessage({ ...mail, hasPortal: false });
  expect(withoutPortal).toContain("\n\nPlease reply to this mail with the documents.\n\n");
  expect(withoutPortal).not.toContain("button");
  expect([formatRequestDate(""), formatRequestDate("soon")]).toEqual(["—", "—"]);
});

test("in an edited mail, only unchanged parts are updated", () => {
  const own = buildDocumentRequestMessage({ ...mail, pending: ["PAN"] }).replace("1. PAN", "1. PAN card");
  const before = createGeneratedMailParts({ pending: ["PAN"], hasPortal: true });
  const text = replaceGeneratedParts(
    own,
    before,
    createGeneratedMailParts({ pending: ["Deed"], hasPortal: false }),
  );
  expect(text).toContain("\n1. PAN card\n\nPlease reply to this mail with the documents.\n\n");
});
