import { randomUUID } from "node:crypto";
import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import type { Input } from "@/contract/registry";
import { REGISTERS } from "@/rules/secretarial/catalogue";
import { visible } from "@/rules/secretarial/common/evaluation";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { type Business, createCin, formatAddress, getBusiness, samplePersonIds } from "./businesses";
import type { DemoFirm } from "./demoFirm";
import { createLetterPdf } from "./plainPdf";
import {
  createAarohanEntries,
  createMeetingAndFilingEntries,
  type DemoRegisterEntry,
} from "./registerEntries";
import { createFounderShareEntries } from "./shareCapital";

/** Creates three companies: one with entries in most registers, a small one, and a new one. */
export function fillSecretarial(demo: DemoFirm): void {
  const { dayFromToday, records } = demo;
  const today = dayFromToday(0);
  const getClient = (name: string) =>
    records.list("clients").find(({ businessName }) => businessName === name)!;
  const createCompanyFields = ({ name, registrationNo: cin, incorporationDate: incDate }: Business) => ({
    name,
    cin,
    incDate,
    clientId: getClient(name).id,
  });

  const textiles = getBusiness("Aarohan Textiles Private Limited");
  const { email, mobile } = getClient(textiles.name);
  addCompany(demo, {
    ...createCompanyFields(textiles),
    data: {
      email,
      mobile,
      website: "aarohan.example",
      small: "Yes",
      sboApplicable: "Yes",
      fdi: "No",
    },
    entries: [
      ...createAarohanEntries(textiles, dayFromToday),
      ...createMeetingAndFilingEntries(textiles, today, ["02-20", "05-28", "08-28", "11-14"]),
    ],
  });

  const cloudworks = getBusiness("Kaveri Cloudworks Private Limited");
  const { incorporationDate: date = "" } = cloudworks;
  const address = formatAddress(cloudworks);
  addCompany(demo, {
    ...createCompanyFields(cloudworks),
    data: { small: "Yes", sboApplicable: "No", fdi: "No", address },
    entries: [
      ...createFounderShareEntries(cloudworks, "To develop software, host it and advise on its use."),
      ["ro", { event: "Incorporation", date, address }],
      ["aoa", { event: "Incorporation", date }],
      ...cloudworks.people.map(
        ({ name, designation = "" }): DemoRegisterEntry => [
          "directors",
          {
            date,
            event: "At the time of incorporation",
            name,
            din: samplePersonIds(name).din,
            designation,
            cat1: "Promoter",
            cat2: "Executive",
            dir12Req: "No",
          },
        ],
      ),
      ...createMeetingAndFilingEntries(cloudworks, today, ["05-28", "11-14"]),
    ],
  });

  const incDate = dayFromToday(-40);
  addCompany(demo, {
    name: "Nilgiri Drone Surveys Private Limited",
    cin: createCin(5549, "TZ", incDate, "PTC"),
    incDate,
    data: { small: "Yes" },
    entries: [["aoa", { event: "Incorporation", date: incDate }]],
  });

  const createdAt = demo.timestampAt(-25, "16:05");
  for (const template of TEMPLATES) {
    const times = { version: 1, createdAt, updatedAt: createdAt };
    records.write("secretarialTemplates", { ...template, ...times, id: randomUUID() });
  }
}

/** Templates of resolutions, for all companies. */
const TEMPLATES: readonly Input<"secretarial.templates.create">[] = [
  {
    title: "Board resolution: Opening of bank account",
    kind: "Board resolution",
    subject: "Opening of a current account with {{bank_name}}",
    body: `RESOLVED THAT a current account be opened in the name of the Company with **{{bank_name}}**, {{branch}} branch, and that it be operated {{mode_of_operation}} by:
- {{signatory_name}}, {{signatory_designation}} (DIN {{signatory_din}})
- {{second_signatory}}

RESOLVED FURTHER THAT the bank be authorised to honour all cheques, drafts and payment instructions signed as above, and that a certified true copy of this resolution be furnished to the bank.`,
    fields: [
      { k: "bank_name", l: "Bank name", t: "text" },
      { k: "branch", l: "Branch", t: "text" },
      {
        k: "mode_of_operation",
        l: "Mode of operation",
        t: "select",
        o: ["singly", "jointly", "by any one of them"],
      },
      { k: "second_signatory", l: "Second signatory", t: "text" },
    ],
  },
  {
    title: "Circular resolution: Change of statutory auditor's fee",
    kind: "Resolution by circulation",
    subject: "Remuneration of the statutory auditors",
    body: "RESOLVED THAT the remuneration of {{auditor}}, statutory auditors of {{company_name}}, be fixed at ₹{{fee}} for the year, plus taxes and expenses.",
    fields: [
      { k: "auditor", l: "Auditor", t: "text" },
      { k: "fee", l: "Fee in rupees", t: "number" },
    ],
  },
];

interface Company {
  name: string;
  cin?: string;
  incDate?: string;
  clientId?: string;
  data: Record<string, unknown>;
  entries: readonly DemoRegisterEntry[];
}

function addCompany({ records, timestampAt }: DemoFirm, { entries, ...company }: Company): void {
  const createdAt = timestampAt(-30, "15:20");
  const times = { version: 1, createdAt, updatedAt: createdAt };
  const companyId = randomUUID();
  records.write("secretarialCompanies", { ...company, ...times, id: companyId, kind: "Private Limited" });

  const storedEntries = entries.map(([register, data], index) =>
    records.write("secretarialRecords", {
      ...times,
      id: randomUUID(),
      companyId,
      register,
      data,
      number: index + 1,
    }),
  );
  const ctx: RulesContext = {
    company: { ...company.data, ...company, kind: "Private Limited" },
    all: (register: SecretarialRegister) =>
      storedEntries.filter((record) => record.register === register).map(({ id, data }) => ({ ...data, id })),
  };
  for (const [index, { id: recordId, register, data }] of storedEntries.entries()) {
    const requiredDocuments =
      REGISTERS[register]?.docs.filter((slot) => !slot.opt && visible(slot, data, ctx)) ?? [];
    for (const { k: slot, l } of requiredDocuments) {
      // A few documents are left out, to show how the app reports missing ones.
      if ((index + slot.length) % 9 === 0) continue;
      const fileName = `${l.replaceAll(" / ", " or ")}.pdf`;
      const base64Data = createLetterPdf(l, [company.name]).toString("base64");
      const file = records.files.save({ fileName, mimeType: "application/pdf", base64Data });
      const { id, mimeType, sizeBytes } = file;
      const document = { id, recordId, companyId, slot, fileName, mimeType, sizeBytes, createdAt };
      records.write("secretarialDocuments", document);
    }
  }
}
