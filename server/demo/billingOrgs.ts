import { randomUUID } from "node:crypto";
import { gstinCheckDigit } from "@/rules/clients/gstin";
import type { Demo } from "./demoFirm";
import { OWNER } from "./staff";

const OFFICE = {
  addressLine1: "2nd Floor, 14 Palace Road",
  addressLine2: "Shivaji Nagar",
  city: "Bengaluru",
  state: "Karnataka",
  stateCode: "29",
  country: "India",
  pincode: "560001",
  currency: "Rupees",
};

const registered = (pan: string) => {
  const gstin = `29${pan}1Z`;
  return { pan, gstin: gstin + gstinCheckDigit(gstin) };
};

/** The firm itself, and the company through which its partners advise. */
const ORGS = [
  {
    legalName: "Iyer Qureshi & Co.",
    tradeName: "Chartered Accountants",
    businessEmail: "billing@iyerqureshi.example",
    businessEntity: "Partnership Firm",
    ...registered("AAGFI4821K"),
    banks: [
      ["Canara Bank", "0431201004417", "CNRB0000431", "Palace Road"],
      ["HDFC Bank", "50200041877326", "HDFC0000184", "Vasanth Nagar"],
    ],
  },
  {
    legalName: "IQ Advisory Private Limited",
    businessEmail: "billing@iqadvisory.example",
    businessEntity: "Private Limited Company",
    invoicePrefix: "IQA",
    ...registered("AAHCI7306P"),
    banks: [["ICICI Bank", "002905031884", "ICIC0000029", "M G Road"]],
  },
];

export function fillBillingOrgs({ as, records, at }: Demo): void {
  const owner = as(OWNER.name, at(-1100, "11:00"));
  for (const [index, { banks, ...org }] of ORGS.entries()) {
    const { id: billingOrgId, createdAt } = owner.add("billingOrgs", {
      ...OFFICE,
      ...org,
      mobile: OWNER.mobile,
      isPrimary: index === 0,
      status: "active",
    });
    for (const [priority, [bankName, accountNumber, ifsc, branch]] of banks.entries()) {
      records.write("bankAccounts", {
        id: randomUUID(),
        billingOrgId,
        bankName,
        accountName: org.legalName,
        accountNumber,
        ifsc,
        branch,
        accountType: "Current",
        priority,
        isPrimary: priority === 0,
        createdAt,
        updatedAt: createdAt,
      });
    }
  }
}
