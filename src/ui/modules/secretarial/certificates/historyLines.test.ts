import { expect, test } from "vitest";
import { certList } from "@/rules/secretarial/shares/certificateRegister";
import { createRulesContext } from "@/rules/secretarial/testing";
import { createHistoryLines } from "./historyLines";

test("a certificate's history begins with the holder to whom it was issued, not with the current one", () => {
  const ctx = createRulesContext({
    allot: [
      {
        allotType: "Rights",
        allottee: "Asha Rao",
        allotDate: "2024-01-01",
        certNo: "1",
        qty: "100",
        distFrom: "1",
      },
    ],
    transfer: [
      {
        transferor: "Asha Rao",
        transferee: "Dev Shah",
        certNo: "1",
        newCertIssued: "No",
        qty: "100",
        approvalDate: "2024-06-01",
      },
    ],
    certev: [
      {
        eventType: "Split",
        date: "2025-01-01",
        fromCert: "1",
        holder: "Dev Shah",
        resultCount: "2",
        rc1No: "2",
        rc1Qty: "60",
        rc2No: "3",
        rc2Qty: "40",
      },
    ],
  });
  const [certificate] = certList(ctx, "2025-12-31").list;
  expect(certificate.holder).toBe("Dev Shah");
  expect(
    createHistoryLines(certificate).map(({ date, event, details }) => `${date} ${event}: ${details}`),
  ).toEqual([
    "2024-01-01 Allotment (Rights): Asha Rao · 100 shares · 1–?",
    "2024-06-01 Transfer – certificate endorsed: 100 shares from Asha Rao to Dev Shah",
    "2025-01-01 Cancelled; replaced by: certificate 2 (Split) · Dev Shah · 60 shares",
    "2025-01-01 Cancelled; replaced by: certificate 3 (Split) · Dev Shah · 40 shares",
  ]);
});
