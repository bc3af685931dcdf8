import { randomUUID } from "node:crypto";
import type { Client } from "@/contract/clients";
import { type Business, clientBusinesses, hashName, samplePersonIds } from "./businesses";
import type { DemoFirm } from "./demoFirm";
import { OWNER } from "./staff";

const ASSIGNEES = ["Tanvi Menon", "Ananya Prabhu", "Sameer Dutta", "Imran Shaikh", "Meera Krishnan"];
const AUDITORS = ["Joseph Baptista", "Farhan Qureshi"];
/** The positions of former clients in the list of all clients, from 1. */
const INACTIVE_POSITIONS = new Set([5, 12, 17, 23, 25, 30, 36, 49]);
const SOURCES = ["Referral", "Walk-in", "Referral", "Website", "Campaign"];
const REFERRERS = ["Harini Venkataraman", "Suresh Shah", "Thomas Kurian"];

/** These fields are only filled for Aarohan Textiles, the client with the most complete data. */
const SHOWCASE_FIELDS: Partial<Client> = {
  tan: "SRTA09841B",
  udyam: "UDYAM-GJ-22-0048127",
  ptecNumber: "PEC01-220418",
  iecNumber: "5211004873",
  pfNumber: "GJSRT0061422000",
  esiNumber: "39000418220000999",
};

/** Creates 112 clients with their contacts and assignees. They became clients in the last three years. */
export function fillClients(demo: DemoFirm): void {
  for (const [index, business] of clientBusinesses.entries()) {
    const client = addClient(demo, business, index + 1);
    addContacts(demo, business, client);
    const assign = (name: string, role: "Assignee" | "Auditor") =>
      demo.records.write("clientAssignees", {
        id: randomUUID(),
        clientId: client.id,
        userId: demo.getStaffMember(name).id,
        role,
      });
    assign(ASSIGNEES[index % ASSIGNEES.length], "Assignee");
    if (business.entity.includes("Compan")) assign(AUDITORS[index % AUDITORS.length], "Auditor");
  }
}

function addClient({ recordsAs, timestampAt }: DemoFirm, business: Business, position: number): Client {
  const { name, entity, registration, registrationNo, incorporationDate, seed, pan, tan, address } = business;
  const isCompany = entity.includes("Compan");
  // The firm grows, so the time between two new clients becomes shorter.
  const createdAt = timestampAt(-1 - Math.round(0.94 * (clientBusinesses.length - position) ** 1.5), "11:20");
  const source = SOURCES[seed % SOURCES.length];
  const contactName = business.people[0].name;
  const client: Client = {
    id: randomUUID(),
    clientCode: `CL-${String(position).padStart(4, "0")}`,
    businessName: name,
    legalName: business.legalName,
    contactName,
    email: `${isCompany ? "accounts" : "office"}@${emailDomain(business)}`,
    mobile: sampleMobileNumber(contactName),
    businessEntity: entity,
    pan,
    tan,
    registrationNo,
    dobDoi: incorporationDate,
    currency: "Rupees",
    placeOfSupply: address.state,
    addressLine1: address.line1,
    addressLine2: address.line2,
    city: address.city,
    state: address.state,
    country: "India",
    pincode: address.pincode,
    source,
    status: INACTIVE_POSITIONS.has(position) ? "Inactive" : "Active",
    createdAt,
    updatedAt: createdAt,
    ...(source === "Referral" && { referredBy: REFERRERS[seed % REFERRERS.length] }),
    ...(registration && {
      gstin: business.gstin,
      gstStatus: registration.status,
      gstType: registration.constitution,
      gstRegistrationDate: registration.registrationDate,
      gstPreference: registration.preference,
      gstVerifiedAt: createdAt,
    }),
    ...(name.startsWith("Aarohan") && SHOWCASE_FIELDS),
  };
  return recordsAs(position % 3 > 0 ? "Nisha Kulkarni" : OWNER.name, createdAt).add("clients", client);
}

/** Only directors and designated partners have a DIN. */
const directorNames = new Set(
  clientBusinesses
    .flatMap(({ people }) => people)
    .filter(({ designation }) => designation?.match(/Director|Designated/))
    .map(({ name }) => name),
);

function addContacts({ records }: DemoFirm, business: Business, { id: clientId, createdAt }: Client): void {
  for (const [index, { name, designation }] of business.people.entries()) {
    const [firstName, ...others] = name.split(" ");
    const { pan, din } = samplePersonIds(name);
    records.write("clientContacts", {
      id: randomUUID(),
      clientId,
      firstName,
      lastName: others.join(" "),
      designation,
      isPrimary: index === 0,
      email: `${firstName.toLowerCase()}@${emailDomain(business)}`,
      mobile: sampleMobileNumber(name),
      pan,
      city: business.address.city,
      state: business.address.state,
      hasPortalAccess: index === 0 && hashName(name) % 4 === 0,
      createdAt,
      updatedAt: createdAt,
      ...(directorNames.has(name) && { din, dinStatus: "Active" }),
    });
  }
}

export const sampleMobileNumber = (name: string) => {
  const digits = String(hashName(name)).padStart(6, "0");
  return `+9198${digits}${(hashName(name) % 89) + 10}`;
};

export function emailDomain({ name, defaultDesignation }: Business): string {
  const words = name.toLowerCase().split(" ");
  // Businesses use the first word of their name. Individuals, who have no `defaultDesignation`, use their last name.
  return `${defaultDesignation ? words[0] : words.at(-1)}.example`;
}
