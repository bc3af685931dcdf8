import { addLead, logActivity, markLeadConverted, scoreLead, updateLead } from "@server/business/leads";
import { CONVERTED_STAGE, type LeadActivityKind, LOST_STATUS } from "@/contract/constants/leads";
import type { LeadScore } from "@/contract/leads";
import { type Business, clientBusinesses, leadBusinesses } from "./businesses";
import { emailDomain, sampleMobileNumber } from "./clients";
import type { DemoFirm } from "./demoFirm";
import { OWNER } from "./staff";

type ActivityRow = [
  name: string,
  daysAgo: number,
  time: string,
  kind: LeadActivityKind,
  text: string,
  /** The lead's stage after this activity, if it changes. */
  newStage?: string,
];

const NISHA = "Nisha Kulkarni";
const FARHAN = "Farhan Qureshi";

/** The lead with the most detailed activities. */
const PERIYAR = "Periyar Valley Foods LLP";
const PERIYAR_ACTIVITIES: ActivityRow[] = [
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

const LEADS: [
  business: string,
  stage: string,
  dealType: string,
  /** The value of the deal, in thousands of rupees a year. */
  valueInThousands: number,
  /** When the lead was added. */
  daysAgo: number,
  /** Only for lost leads. Empty if the reason is unknown. */
  lostReason?: string,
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
const ASSIGNEES = [NISHA, FARHAN, OWNER.name, "Sameer Dutta", undefined];

const createScore = (seed: number): LeadScore => ({
  sourceQuality: 40 + (seed % 12) * 5,
  responseTime: 35 + (seed % 13) * 5,
  businessSize: 20 + (seed % 15) * 5,
  engagement: 30 + (seed % 14) * 5,
});
const PERIYAR_SCORE: LeadScore = { sourceQuality: 85, responseTime: 70, businessSize: 60, engagement: 75 };

/** Returns the activities of a lead that has reached the stage. */
const createActivities = (stage: string, { people }: Business, daysAgo: number): ActivityRow[] => {
  const firstName = people[0].name.split(" ")[0];
  const activities: ActivityRow[] = [
    [NISHA, daysAgo, "15:30", "call", `Spoke to ${firstName} about what they need and who does it now.`],
    [NISHA, daysAgo / 2, "11:10", "email", "Sent our proposal with its fee and scope.", "Proposal Sent"],
    [
      FARHAN,
      daysAgo / 4,
      "17:45",
      "call",
      `${firstName} asks for a lower fee in the first year.`,
      "Negotiation",
    ],
  ];
  return activities.slice(0, { "New Lead": 1, "Proposal Sent": 2 }[stage] ?? 3);
};

/** Creates 25 leads of the last three months. Some are lost, and the newest clients are converted leads. */
export function fillLeads(demo: DemoFirm): void {
  const { recordsAs, timestampAt, getStaffMember, records } = demo;
  const businesses = new Map(
    [...leadBusinesses, ...clientBusinesses].map((business) => [business.name, business]),
  );
  const clients = new Map(records.list("clients").map((client) => [client.businessName, client]));
  for (const [index, [name, stage, dealType, valueInThousands, daysAgo, lostReason]] of LEADS.entries()) {
    const business = businesses.get(name)!;
    const { address, entity, gstin, people, seed } = business;
    const isPeriyar = name === PERIYAR;
    const assignee = ASSIGNEES[index % ASSIGNEES.length];
    const contactPersonName = people[0].name;
    let lead = addLead(recordsAs(OWNER.name, timestampAt(-daysAgo, "10:12")), {
      contactPersonName,
      businessName: contactPersonName === name ? undefined : name,
      businessEntity: entity,
      mobileCountryCode: "IN",
      mobile: sampleMobileNumber(contactPersonName),
      email: `${contactPersonName.split(" ")[0].toLowerCase()}@${emailDomain(business)}`,
      source: SOURCES[index % SOURCES.length],
      dealType,
      dealValue: valueInThousands * 1000 || undefined,
      currency: "Rupees",
      assignedTo: assignee && getStaffMember(assignee).id,
      gstin,
      placeOfSupply: address.state,
      addressLine1: address.line1,
      city: address.city,
      state: address.state,
      country: "India",
      pincode: address.pincode,
    });
    const activities = isPeriyar ? PERIYAR_ACTIVITIES : createActivities(stage, business, daysAgo);
    const client = clients.get(name);
    for (const [author, activityDaysAgo, time, kind, text, newStage] of activities) {
      const day = -Math.max(1, Math.floor(activityDaysAgo));
      lead = logActivity(recordsAs(author, timestampAt(day, time)), lead, kind, text);
      if (newStage)
        lead = updateLead(recordsAs(author, timestampAt(day, "18:20")), lead, { stage: newStage });
      if (stage === "New Lead" || activityDaysAgo !== activities[0][1]) continue;
      lead = scoreLead(
        recordsAs(NISHA, timestampAt(day, "18:30")),
        lead,
        isPeriyar ? PERIYAR_SCORE : createScore(seed),
      );
    }
    if (stage === CONVERTED_STAGE && client)
      markLeadConverted(recordsAs(NISHA, client.createdAt), lead, client);
    if (lostReason !== undefined) {
      updateLead(recordsAs(NISHA, timestampAt(-1, "18:10")), lead, {
        status: LOST_STATUS,
        lostReason,
      });
    }
  }
}
