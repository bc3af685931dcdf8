import { meetingOn, meetings } from "@/rules/secretarial/common/context";
import { addDays, fmtD, isDate, today } from "@/rules/secretarial/common/dates";
import { counter } from "@/rules/secretarial/common/findings";
import { ml } from "@/rules/secretarial/common/masterLists";
import type { RegisterDef, RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { joinNonEmpty, sortByText, str } from "@/rules/secretarial/common/textAndNumbers";

const GENERAL_MEETINGS = ["AGM", "EGM"];
const OTHER_STATE = "Different state";

const shifting = ({ event }: RegisterEntry) => event === "Shifting";
/**
 * Whether a shift needs the full procedure with an order of the Regional Director, because the new office belongs to
 * another Registrar of Companies (ROC) or state. Any other shift only needs the form INC-22.
 */
const roFull = (entry: RegisterEntry) =>
  shifting(entry) && ["Different ROC, same state", OTHER_STATE].includes(str(entry.scope));

/** Returns the address of the registered office on the date `asOf`, by default today. */
export function roAddressOn(ctx: RulesContext, asOf?: string): string {
  const on = isDate(asOf) ? asOf : today();
  const knownAddresses = ctx
    .all("ro")
    .filter(({ address, date }) => str(address) && !(isDate(date) && date > on));
  return str(sortByText(knownAddresses, ({ date }) => str(date)).at(-1)?.address) || str(ctx.company.address);
}

/** The registered office: its address at the incorporation, and each shift to another address. */
export const RO: RegisterDef = {
  key: "ro",
  fields: [
    { k: "event", l: "Event", t: "select", o: ["Incorporation", "Shifting"], col: true },
    { k: "date", l: "Date of situation / shifting", t: "date", col: true },
    { k: "scope", l: "Nature of shift", t: "select", o: ml("ro_scopes"), when: shifting, col: true },
    { k: "address", l: "Address", t: "textarea", wide: true, col: true },
    {
      k: "resDate",
      l: "Date of special resolution",
      t: "date",
      when: roFull,
      hint: "Special resolution passed by the shareholders for shifting the registered office",
      list: (_entry, ctx) => [
        ...new Set(
          meetings(ctx)
            .filter(({ type }) => GENERAL_MEETINGS.includes(str(type)))
            .map(({ date }) => str(date)),
        ),
      ],
    },
    { k: "mgt14", l: "Form MGT-14 filed on", t: "date", when: roFull },
    {
      k: "adDate",
      l: "Newspaper advertisement published on",
      t: "date",
      when: roFull,
      hint: "Notice published in an English and a vernacular newspaper. INC-23 must be filed within 30 days of this advertisement",
    },
    { k: "adPapers", l: "Newspapers in which advertised", t: "text", when: roFull },
    {
      k: "inc23",
      l: "Form INC-23 filed on",
      t: "date",
      when: roFull,
      hint: "Application to the Regional Director",
    },
    { k: "rdOrder", l: "Date of Regional Director's order", t: "date", when: roFull },
    {
      k: "inc28",
      l: "Form INC-28 filed on",
      t: "date",
      when: roFull,
      hint: "Filing of the Regional Director's order with the Registrar",
    },
    { k: "inc22", l: "Form INC-22 filed on", t: "date", when: shifting },
  ],
  docs: [
    { k: "mgt14", l: "MGT-14 form, challan and special resolution", when: roFull },
    { k: "ad", l: "Newspaper advertisement (clippings of both newspapers)", when: roFull },
    { k: "inc23", l: "INC-23 form and challan", when: roFull },
    { k: "rdOrder", l: "Regional Director's order", when: roFull },
    { k: "inc28", l: "INC-28 form and challan", when: roFull },
    { k: "inc22", l: "INC-22 form and challan" },
    { k: "proof", l: "Address proof / NOC / utility bill" },
  ],
  due: [
    { f: "MGT-14", from: "resDate", days: 30, done: "mgt14", when: roFull },
    { f: "INC-23", from: "adDate", days: 30, done: "inc23", when: roFull },
    { f: "INC-28", from: "rdOrder", days: 30, done: "inc28", when: roFull },
    { f: "INC-22", from: "date", days: 30, done: "inc22", when: shifting },
  ],
  sort: "date",
  describe: ({ event, address }) => joinNonEmpty(event, str(address).split("\n")[0]),
  checks(entry, ctx) {
    const { out, bad, warn, info, before } = counter();
    if (!shifting(entry)) return out;
    if (
      entry.scope === OTHER_STATE &&
      !ctx.all("moa").some(({ amendType }) => amendType === "Shifting of registered office to another state")
    ) {
      bad(
        "Shifting to another state needs an MoA alteration and Regional Director approval (INC-23). No such MoA amendment is recorded.",
      );
    }
    if (!roFull(entry)) return out;

    info(
      "Shifting to a different ROC / state needs: MGT-14, newspaper advertisement, INC-23, INC-28 and INC-22.",
    );
    const { date, resDate, mgt14, adDate, inc23, rdOrder, inc28, inc22 } = entry;
    if (!isDate(resDate)) {
      warn("Enter the date of the special resolution to work out the MGT-14 due date.");
    } else if (meetings(ctx).length && !meetingOn(ctx, resDate, GENERAL_MEETINGS)) {
      info(`No AGM or EGM recorded on ${fmtD(resDate)} in the Meetings register.`);
    }
    before(resDate, mgt14, "MGT-14 is filed before the date of the special resolution.", "bad");
    before(resDate, adDate, "Newspaper advertisement is dated before the special resolution.");
    before(resDate, inc23, "INC-23 is filed before the date of the special resolution.", "bad");
    before(adDate, inc23, "INC-23 is filed before the newspaper advertisement was published.");
    if (!isDate(adDate)) {
      if (isDate(inc23)) warn("INC-23 is recorded but the newspaper advertisement date is missing.");
      info(
        "Enter the newspaper advertisement date to work out the INC-23 due date. INC-23 must be filed within 30 days of the advertisement (Rule 30(5)).",
      );
    } else if (isDate(inc23) && inc23 > addDays(adDate, 30)) {
      bad(
        `INC-23 was filed on ${fmtD(inc23)}, more than 30 days after the advertisement of ${fmtD(adDate)}. The advertisement must be published not more than 30 days before INC-23 is filed.`,
      );
    }
    before(inc23, rdOrder, "Regional Director's order is dated before INC-23 was filed.", "bad");
    before(rdOrder, inc28, "INC-28 is filed before the date of the Regional Director's order.", "bad");
    if (isDate(inc28) && !isDate(rdOrder)) {
      warn("INC-28 is recorded but the Regional Director's order date is missing.");
    }
    before(date, inc22, "INC-22 is filed before the date of shifting.");
    return out;
  },
};
