import { randomUUID } from "node:crypto";
import { sampleMobileNumber } from "./clients";
import type { DemoFirm } from "./demoFirm";

const GROUPS: {
  name: string;
  code: string;
  category: string;
  /** The first client receives the invoices of the whole group. */
  clients: string[];
  notes?: string;
  /** The name of a contact who can open the client portal for all clients of the group. */
  portalContact?: string;
}[] = [
  {
    name: "Aarohan Group",
    code: "AARO",
    category: "Business Group",
    clients: ["Tapti Yarns Private Limited", "Aarohan Textiles Private Limited", "Desai Family Trust"],
    notes: "Vikram decides, Hetal signs.\nOne meeting a quarter about all three.",
    portalContact: "Vikram Desai",
  },
  {
    name: "Agarwal Family",
    code: "AGAR",
    category: "Family",
    clients: ["Marudhar Marble Craft Private Limited", "Omprakash Agarwal", "Anil Agarwal HUF"],
  },
  {
    name: "Bhandari Family",
    code: "BHAN",
    category: "Family",
    clients: [
      "Sahyadri Hilltop Hotels Private Limited",
      "Bhandari & Mehta Associates",
      "Rajesh Bhandari HUF",
    ],
    notes: "Statements for the bank are due before the hotel's season, in September.",
  },
  {
    name: "Gupta Family",
    code: "GUPT",
    category: "Family",
    clients: [
      "Triveni Namkeen Private Limited",
      "Gupta Medical Agencies",
      "Dinesh Gupta HUF",
      "Shanti Devi Memorial Trust",
    ],
    portalContact: "Dinesh Gupta",
  },
  {
    name: "Hegde Ventures",
    code: "HEGD",
    category: "Business Group",
    clients: [
      "Kaveri Cloudworks Private Limited",
      "Suvarna Homes LLP",
      "Tungabhadra Granites LLP",
      "Vatsalya Charitable Trust",
    ],
  },
  {
    name: "Shah Brothers Group",
    code: "SHAH",
    category: "Business Group",
    clients: ["Shah Brothers", "Suresh Shah HUF", "Udaan Holidays Private Limited"],
    notes: "One invoice for all, on the 5th.",
  },
];

export function fillClientGroups({ records, timestampAt }: DemoFirm): void {
  const clientIds = new Map(records.list("clients").map(({ businessName, id }) => [businessName, id]));
  for (const [index, group] of GROUPS.entries()) {
    const { name, code, category, notes, portalContact } = group;
    const createdAt = timestampAt(-200 + index * 20, "15:45");
    const memberIds = group.clients.map((client) => clientIds.get(client)!);
    const groupId = randomUUID();
    records.write("clientGroups", {
      id: groupId,
      name,
      code,
      category,
      internalNotes: notes,
      billToClientId: memberIds[0],
      createdAt,
      updatedAt: createdAt,
    });
    for (const clientId of memberIds) {
      records.write("clientGroupMembers", { id: randomUUID(), groupId, clientId });
    }
    if (!portalContact) continue;
    const [firstName, lastName] = portalContact.split(" ");
    const email = `${firstName}.${lastName}@family.example`.toLowerCase();
    // To sign in for all clients, the contact must have the same address at each of them.
    for (const contact of records.list("clientContacts", { clientId: new Set(memberIds) })) {
      if (contact.firstName !== firstName || contact.lastName !== lastName) continue;
      records.write("clientContacts", { ...contact, email });
    }
    records.write("clientGroupPortalContacts", {
      id: randomUUID(),
      groupId,
      firstName,
      lastName,
      email,
      mobile: sampleMobileNumber(portalContact),
      createdAt,
    });
  }
}
