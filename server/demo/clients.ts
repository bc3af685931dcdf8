import { randomUUID } from "node:crypto";
import type { Client } from "@/contract/clients";
import { type Business, clientBusinesses, identityOf, numberOf } from "./businesses";
import type { Demo } from "./demoFirm";
import { OWNER } from "./staff";

const ASSIGNEES = ["Tanvi Menon", "Ananya Prabhu", "Sameer Dutta", "Imran Shaikh", "Meera Krishnan"];
const AUDITORS = ["Joseph Baptista", "Farhan Qureshi"];
/** They left more than a year ago. */
const INACTIVE = new Set([5, 12, 17, 23, 25, 30, 36, 49]);
const SOURCES = ["Referral", "Walk-in", "Referral", "Website", "Campaign"];
const REFERRERS = ["Harini Venkataraman", "Suresh Shah", "Thomas Kurian"];

/** A page of the client's master that is filled to the last line. */
const AAROHAN: Partial<Client> = {
  tan: "SRTA09841B",
  udyam: "UDYAM-GJ-22-0048127",
  ptecNumber: "PEC01-220418",
  iecNumber: "5211004873",
  pfNumber: "GJSRT0061422000",
  esiNumber: "39000418220000999",
};

/** 112 clients who came over three years, the last of them days ago, with their people and who works for them. */
export function fillClients(demo: Demo): void {
  for (const [index, business] of clientBusinesses.entries()) {
    const client = addClient(demo, business, index + 1);
    addContacts(demo, business, client);
    const assign = (name: string, role: "Assignee" | "Auditor") =>
      demo.records.write("clientAssignees", {
        id: randomUUID(),
        clientId: client.id,
        userId: demo.member(name).id,
        role,
      });
    assign(ASSIGNEES[index % ASSIGNEES.length], "Assignee");
    if (business.entity.includes("Compan")) assign(AUDITORS[index % AUDITORS.length], "Auditor");
  }
}

function addClient({ as, at }: Demo, business: Business, order: number): Client {
  const { name, entity, registration, registrationNo, incorporated, number, pan, tan, address } = business;
  const isCompany = entity.includes("Compan");
  // The practice grows: ever more clients come in the same time.
  const createdAt = at(-1 - Math.round(0.94 * (clientBusinesses.length - order) ** 1.5), "11:20");
  const source = SOURCES[number % SOURCES.length];
  const contactName = business.people[0].name;
  const client: Client = {
    id: randomUUID(),
    clientCode: `CL-${String(order).padStart(4, "0")}`,
    businessName: name,
    legalName: business.legalName,
    contactName,
    email: `${isCompany ? "accounts" : "office"}@${domainOf(business)}`,
    mobile: mobileOf(contactName),
    businessEntity: entity,
    pan,
    tan,
    registrationNo,
    dobDoi: incorporated,
    currency: "Rupees",
    placeOfSupply: address.state,
    addressLine1: address.line1,
    addressLine2: address.line2,
    city: address.city,
    state: address.state,
    country: "India",
    pincode: address.pincode,
    source,
    status: INACTIVE.has(order) ? "Inactive" : "Active",
    createdAt,
    updatedAt: createdAt,
    ...(source === "Referral" && { referredBy: REFERRERS[number % REFERRERS.length] }),
    ...(registration && {
      gstin: business.gstin,
      gstStatus: registration.status,
      gstType: registration.constitution,
      gstRegistrationDate: registration.registrationDate,
      gstPreference: registration.preference,
      gstVerifiedAt: createdAt,
    }),
    ...(name.startsWith("Aarohan") && AAROHAN),
  };
  return as(order % 3 > 0 ? "Nisha Kulkarni" : OWNER.name, createdAt).add("clients", client);
}

const directors = new Set(
  clientBusinesses
    .flatMap(({ people }) => people)
    .filter(({ designation }) => designation?.match(/Director|Designated/))
    .map(({ name }) => name),
);

function addContacts({ records }: Demo, business: Business, { id: clientId, createdAt }: Client): void {
  for (const [index, { name, designation }] of business.people.entries()) {
    const [firstName, ...others] = name.split(" ");
    const { pan, din } = identityOf(name);
    records.write("clientContacts", {
      id: randomUUID(),
      clientId,
      firstName,
      lastName: others.join(" "),
      designation,
      isPrimary: index === 0,
      email: `${firstName.toLowerCase()}@${domainOf(business)}`,
      mobile: mobileOf(name),
      pan,
      city: business.address.city,
      state: business.address.state,
      hasPortalAccess: index === 0 && numberOf(name) % 4 === 0,
      createdAt,
      updatedAt: createdAt,
      ...(directors.has(name) && { din, dinStatus: "Active" }),
    });
  }
}

export const mobileOf = (name: string) => {
  const digits = String(numberOf(name)).padStart(6, "0");
  return `+9198${digits}${(numberOf(name) % 89) + 10}`;
};

export function domainOf({ name, leader }: Business): string {
  const words = name.toLowerCase().split(" ");
  // A person is known by the last name, a business by its first word.
  return `${leader ? words[0] : words.at(-1)}.example`;
}
