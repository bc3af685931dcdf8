import { randomUUID } from "node:crypto";
import { gstinCheckDigit } from "@/rules/clients/gstin";
import type { DemoFirm } from "./demoFirm";
import { OWNER } from "./staff";

const OFFICE_ADDRESS = {
  addressLine1: "2nd Floor, 14 Palace Road",
  addressLine2: "Shivaji Nagar",
  city: "Bengaluru",
  state: "Karnataka",
  stateCode: "29",
  country: "India",
  pincode: "560001",
  currency: "Rupees",
};

const createTaxIds = (pan: string) => {
  const gstin = `29${pan}1Z`;
  return { pan, gstin: gstin + gstinCheckDigit(gstin) };
};

/** The second one is a company that the partners use for advisory work. */
const BILLING_ORGS = [
  {
    legalName: "Iyer Qureshi & Co.",
    tradeName: "Chartered Accountants",
    businessEmail: "billing@iyerqureshi.example",
    businessEntity: "Partnership Firm",
    ...createTaxIds("AAGFI4821K"),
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
    ...createTaxIds("AAHCI7306P"),
    banks: [["ICICI Bank", "002905031884", "ICIC0000029", "M G Road"]],
  },
];

export function fillBillingOrgs({ recordsAs, records, timestampAt }: DemoFirm): void {
  const ownerRecords = recordsAs(OWNER.name, timestampAt(-1100, "11:00"));
  for (const [index, { banks, ...org }] of BILLING_ORGS.entries()) {
    const { id: billingOrgId, createdAt } = ownerRecords.add("billingOrgs", {
      ...OFFICE_ADDRESS,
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
