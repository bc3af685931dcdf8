import { randomUUID } from "node:crypto";
import { mobileOf } from "./clients";
import type { Demo } from "./demoFirm";

/** The businesses of one family, or of people who own them together. */
const GROUPS: {
  name: string;
  code: string;
  category: string;
  /** The group's invoices go to the first. */
  clients: string[];
  notes?: string;
  portal?: string;
}[] = [
  {
    name: "Aarohan Group",
    code: "AARO",
    category: "Business Group",
    clients: ["Tapti Yarns Private Limited", "Aarohan Textiles Private Limited", "Desai Family Trust"],
    notes: "Vikram decides, Hetal signs.\nOne meeting a quarter about all three.",
    portal: "Vikram Desai",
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
    portal: "Dinesh Gupta",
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

/** Clients who belong together, in six groups. */
export function fillClientGroups({ records, at }: Demo): void {
  const clients = new Map(records.list("clients").map(({ businessName, id }) => [businessName, id]));
  for (const [index, group] of GROUPS.entries()) {
    const { name, code, category, notes, portal } = group;
    const createdAt = at(-200 + index * 20, "15:45");
    const members = group.clients.map((client) => clients.get(client)!);
    const groupId = randomUUID();
    records.write("clientGroups", {
      id: groupId,
      name,
      code,
      category,
      internalNotes: notes,
      billToClientId: members[0],
      createdAt,
      updatedAt: createdAt,
    });
    for (const clientId of members) {
      records.write("clientGroupMembers", { id: randomUUID(), groupId, clientId });
    }
    if (!portal) continue;
    const [firstName, lastName] = portal.split(" ");
    const email = `${firstName}.${lastName}@family.example`.toLowerCase();
    // He signs in with one address for all of them.
    for (const contact of records.list("clientContacts", { clientId: new Set(members) })) {
      if (contact.firstName !== firstName || contact.lastName !== lastName) continue;
      records.write("clientContacts", { ...contact, email });
    }
    records.write("clientGroupPortalContacts", {
      id: randomUUID(),
      groupId,
      firstName,
      lastName,
      email,
      mobile: mobileOf(portal),
      createdAt,
    });
  }
}
