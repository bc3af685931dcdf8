import { addLead, logActivity, markLeadConverted, scoreLead, updateLead } from "@server/business/leads";
import { CONVERTED_STAGE, type LeadActivityKind, LOST_STATUS } from "@/contract/constants/leads";
import type { LeadScore } from "@/contract/leads";
import { type Business, clientBusinesses, otherBusinesses } from "./businesses";
import { domainOf, mobileOf } from "./clients";
import type { Demo } from "./demoFirm";
import { OWNER } from "./staff";

type Told = [
  name: string,
  daysAgo: number,
  time: string,
  kind: LeadActivityKind,
  text: string,
  /** The stage to which this brings the lead. */
  reached?: string,
];

const NISHA = "Nisha Kulkarni";
const FARHAN = "Farhan Qureshi";

/** The firm's largest chance, with all that was said so far. */
const PERIYAR = "Periyar Valley Foods LLP";
const PERIYAR_TOLD: Told[] = [
  [
    NISHA,
    19,
    "11:40",
    "call",
    "Anoop wants one firm for GST, ROC filings and the audit. Registered in Kerala and Tamil Nadu, turnover about ₹14 crore.",
  ],
  [
    NISHA,
    13,
    "16:05",
    "email",
    "Proposal sent: ₹2,50,000 a year for GST, ROC and audit. Asked for last year's balance sheet.",
    "Proposal Sent",
  ],
  [
    FARHAN,
    8,
    "18:20",
    "note",
    "Read the balance sheet. Stock in three godowns, so the audit needs two more days in April.",
  ],
  [
    NISHA,
    1,
    "12:15",
    "call",
    "He asks to pay by quarter. The partners meet in two days. Call him the morning after.",
    "Negotiation",
  ],
];

/** How far each has come, with what it would bring in a year, in thousands, and since when the firm knows it. */
const LEADS: [
  business: string,
  stage: string,
  dealType: string,
  thousands: number,
  daysAgo: number,
  lost?: string,
][] = [
  [PERIYAR, "Negotiation", "Annual retainer", 250, 20],
  ["Ashwamedh Engineering Private Limited", "Proposal Sent", "Audit", 180, 16],
  ["Brindavan Dairy Products LLP", "New Lead", "Annual retainer", 96, 3],
  ["Coromandel Kitchenware", "Proposal Sent", "Annual retainer", 36, 24],
  ["Daksh Robotics Private Limited", "Negotiation", "Advisory", 320, 41],
  ["Gandhara Carpets", "New Lead", "Registration", 8, 6],
  ["Hirakud Aluminium Castings Limited", "Proposal Sent", "Audit", 540, 33],
  ["Jasmine Florists", "New Lead", "Registration", 0, 1],
  ["Kapila Organic Foods Private Limited", "Proposal Sent", "Annual retainer", 144, 11],
  ["Lohagad Adventure Camps LLP", "New Lead", "Annual retainer", 60, 9],
  ["Mehta Diagnostic Centre", "Proposal Sent", "Annual retainer", 72, 52, "Chose another firm"],
  ["Narmada Cement Pipes Private Limited", "Negotiation", "Audit", 210, 28],
  ["Orchid Preschool", "New Lead", "One-time assignment", 15, 75, "No response"],
  ["Panchavati Caterers", "New Lead", "Annual retainer", 48, 4],
  ["Rohini Test Prep LLP", "Negotiation", "Annual retainer", 84, 63, "Fee too high"],
  ["Sharda Cold Chain Private Limited", "New Lead", "Audit", 165, 2],
  ["Tanishka Jewels", "Proposal Sent", "Annual retainer", 120, 19],
  ["Umang Trust", "New Lead", "Registration", 12, 14],
  ["Vrindavan Printers", "New Lead", "One-time assignment", 6, 88, ""],
  ["Wayanad Spice Growers LLP", "Proposal Sent", "Annual retainer", 90, 8],
  ["Zenith Dance Academy", "New Lead", "One-time assignment", 0, 5],
  ["Jalaram Cold Storage LLP", CONVERTED_STAGE, "Annual retainer", 132, 18],
  ["Rangoli Interiors LLP", CONVERTED_STAGE, "Annual retainer", 78, 25],
  ["Mandovi Boatyard Private Limited", CONVERTED_STAGE, "Audit", 190, 36],
  ["Harini Venkataraman", CONVERTED_STAGE, "One-time assignment", 9, 28],
];

const SOURCES = ["Referral", "Website", "Referral", "Walk-in", "Cold call", "Campaign"];
const HOLDERS = [NISHA, FARHAN, OWNER.name, "Sameer Dutta", undefined];

const scoreOf = (number: number): LeadScore => ({
  sourceQuality: 40 + (number % 12) * 5,
  responseTime: 35 + (number % 13) * 5,
  businessSize: 20 + (number % 15) * 5,
  engagement: 30 + (number % 14) * 5,
});
const PERIYAR_SCORE: LeadScore = { sourceQuality: 85, responseTime: 70, businessSize: 60, engagement: 75 };

/** What is said until a lead has come to a stage. */
const toldOf = (stage: string, { people }: Business, daysAgo: number): Told[] => {
  const first = people[0].name.split(" ")[0];
  const told: Told[] = [
    [NISHA, daysAgo, "15:30", "call", `Spoke to ${first} about what they need and who does it now.`],
    [NISHA, daysAgo / 2, "11:10", "email", "Sent our proposal with its fee and scope.", "Proposal Sent"],
    [FARHAN, daysAgo / 4, "17:45", "call", `${first} asks for a lower fee in the first year.`, "Negotiation"],
  ];
  return told.slice(0, { "New Lead": 1, "Proposal Sent": 2 }[stage] ?? 3);
};

/** 25 leads of three months: most are under way, some were lost, and the last clients were leads once. */
export function fillLeads(demo: Demo): void {
  const { as, at, member, records } = demo;
  const businesses = new Map([...otherBusinesses, ...clientBusinesses].map((each) => [each.name, each]));
  const clients = new Map(records.list("clients").map((client) => [client.businessName, client]));
  for (const [index, [name, stage, dealType, thousands, daysAgo, lost]] of LEADS.entries()) {
    const business = businesses.get(name)!;
    const { address, entity, gstin, people, number } = business;
    const isPeriyar = name === PERIYAR;
    const holder = HOLDERS[index % HOLDERS.length];
    const contactPersonName = people[0].name;
    let lead = addLead(as(OWNER.name, at(-daysAgo, "10:12")), {
      contactPersonName,
      businessName: contactPersonName === name ? undefined : name,
      businessEntity: entity,
      mobileCountryCode: "IN",
      mobile: mobileOf(contactPersonName),
      email: `${contactPersonName.split(" ")[0].toLowerCase()}@${domainOf(business)}`,
      source: SOURCES[index % SOURCES.length],
      dealType,
      dealValue: thousands * 1000 || undefined,
      currency: "Rupees",
      assignedTo: holder && member(holder).id,
      gstin,
      placeOfSupply: address.state,
      addressLine1: address.line1,
      city: address.city,
      state: address.state,
      country: "India",
      pincode: address.pincode,
    });
    const told = isPeriyar ? PERIYAR_TOLD : toldOf(stage, business, daysAgo);
    const client = clients.get(name);
    for (const [who, ago, time, kind, text, reached] of told) {
      const day = -Math.max(1, Math.floor(ago));
      lead = logActivity(as(who, at(day, time)), lead, kind, text);
      if (reached) lead = updateLead(as(who, at(day, "18:20")), lead, { stage: reached });
      if (stage === "New Lead" || ago !== told[0][1]) continue;
      lead = scoreLead(as(NISHA, at(day, "18:30")), lead, isPeriyar ? PERIYAR_SCORE : scoreOf(number));
    }
    if (stage === CONVERTED_STAGE && client) markLeadConverted(as(NISHA, client.createdAt), lead, client);
    if (lost !== undefined) {
      updateLead(as(NISHA, at(-1, "18:10")), lead, { status: LOST_STATUS, lostReason: lost });
    }
  }
}
