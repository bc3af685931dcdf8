import { isOpcCtx, meetingOn, meetings } from "@/rules/secretarial/common/context";
import { addDays, fmtD, isDate, today } from "@/rules/secretarial/common/dates";
import { counter } from "@/rules/secretarial/common/findings";
import { ml } from "@/rules/secretarial/common/masterLists";
import { withoutEntry } from "@/rules/secretarial/common/memoizeByContext";
import type {
  RegisterDef,
  RegisterEntry,
  RegisterField,
  RulesContext,
} from "@/rules/secretarial/common/model";
import { inr, joinNonEmpty, norm, num, str } from "@/rules/secretarial/common/textAndNumbers";
import {
  acLines,
  amend,
  authCapAt,
  capIncrease,
  inc,
  totalAuthCap,
} from "@/rules/secretarial/shares/authorisedCapital";
import { paidUpOn } from "@/rules/secretarial/shares/members";
import { subIssues, subscriberSlots } from "@/rules/secretarial/shares/subscribers";
import { incorporationDate } from "./incorporationDate";
import { isChange, moaNow, NAME_CHG, OBJECTS_CHG, SHIFT_AMD } from "./moaPosition";

const acx = (entry: RegisterEntry) => inc(entry) || capIncrease(entry);
const changes = (amendType: string) => (entry: RegisterEntry) => isChange(entry, amendType);
const otherAmendment = (entry: RegisterEntry) => amend(entry) && !capIncrease(entry);
const shares = ml("security_types", (types) => types.filter((type) => type !== "Debentures"));

/** The same fields for each of several numbers, shown for as many as the entry counts. */
const numbered = (
  most: number,
  when: (entry: RegisterEntry) => boolean,
  count: string,
  fieldsOf: (n: number) => RegisterField[],
): RegisterField[] =>
  Array.from({ length: most }, (_, index) => index + 1).flatMap((n) =>
    fieldsOf(n).map((field) => ({ ...field, when: (entry) => when(entry) && num(entry[count]) >= n })),
  );

/** "name, face value", of the values that are empty or 0. */
const missingOf = (values: readonly [value: string | number, name: string][]) =>
  values
    .filter(([value]) => !value)
    .map(([, name]) => name)
    .join(", ");

/** What is amiss with an incorporation entry. */
function incorporationChecks(entry: RegisterEntry, ctx: RulesContext) {
  const { out, warn, info } = counter();
  for (const { m } of subIssues(ctx, entry, "moa")) warn(m);
  const count = num(entry.subCount);
  const [company, least] = isOpcCtx(ctx)
    ? ["A One Person Company needs 1 subscriber", 1]
    : ctx.company.kind === "Public Limited"
      ? ["A public company needs at least 7 subscribers", 7]
      : ["A private company needs at least 2 subscribers", 2];
  if (!count) info("Enter the number of subscribers to the MoA.");
  else if (count < least) warn(`${company}; ${count} entered.`);
  for (const [index, { n, t, q, f }] of subscriberSlots(entry).entries()) {
    const missing = missingOf([
      [n, "name"],
      [t, "type of securities"],
      [q, "number of securities"],
      [f, "face value"],
    ]);
    if (missing) info(`Subscriber ${index + 1}: enter the ${missing}.`);
  }
  if (!str(entry.incName)) info("Enter the name of the company as in the MoA.");
  if (!entry.roState) info("Select the state of the registered office.");
  if (!str(entry.objects)) info("Enter the main objects of the company.");
  return out;
}

/** What is amiss with the authorised capital that an entry states. */
function capitalChecks(entry: RegisterEntry, ctx: RulesContext) {
  const { out, warn, info } = counter();
  if (!num(entry.acCount)) {
    info(`Enter the authorised capital ${inc(entry) ? "at incorporation" : "after this change"}.`);
  }
  for (const [index, { t, q, f }] of acLines(entry).entries()) {
    const missing = missingOf([
      [t, "type of securities"],
      [q, "number of securities"],
      [f, "face value"],
    ]);
    if (missing) info(`Authorised capital ${index + 1}: enter the ${missing}.`);
  }
  if (!capIncrease(entry)) return out;

  const { resDate, date, id } = entry;
  const on = isDate(resDate) ? resDate : isDate(date) ? date : today();
  const capital = num(entry.newAuthCap);
  const before = authCapAt(withoutEntry(ctx, id), addDays(on, -1)).cap;
  const paidUp = paidUpOn(ctx, { asOf: on, exceptId: undefined });
  if (capital && capital === before) info(`The authorised capital is unchanged at ₹${inr(before)}.`);
  if (capital && paidUp > capital) {
    warn(`The new authorised capital ₹${inr(capital)} is below the paid-up capital of ₹${inr(paidUp)}.`);
  }
  if (isDate(resDate) && meetings(ctx).length && !meetingOn(ctx, resDate, ["AGM", "EGM"])) {
    info(`No AGM or EGM recorded on ${fmtD(resDate)} in the Meetings register.`);
  }
  return out;
}

/** What an amendment still has to tell. */
function amendmentChecks(entry: RegisterEntry) {
  const { out, info } = counter();
  if (isChange(entry, NAME_CHG) && !str(entry.newName)) info("Enter the new name of the company.");
  if (isChange(entry, OBJECTS_CHG) && !str(entry.newObjects)) {
    info("Enter the main objects after the amendment.");
  }
  if (isChange(entry, SHIFT_AMD) && !entry.newState) info("Select the new state of the registered office.");
  return out;
}

/** The memorandum of association: as incorporated, and each change of it. */
export const MOA: RegisterDef = {
  key: "moa",
  fields: [
    { k: "event", l: "Event", t: "select", o: ["Incorporation", "Amendment"], col: true },
    { k: "date", l: "Effective date", t: "date", col: true },
    { k: "incName", l: "Name of the company (as in the MoA)", t: "text", wide: true, when: inc },
    { k: "roState", l: "State of the registered office", t: "select", o: ml("states"), when: inc },
    { k: "objects", l: "Main objects of the company", t: "textarea", wide: true, when: inc },
    {
      k: "subCount",
      l: "Number of subscribers to the MoA",
      t: "number",
      when: inc,
      hint: "A private company needs at least 2 subscribers, a public company at least 7 and a One Person Company 1.",
    },
    ...numbered(20, inc, "subCount", (n) => [
      { k: `sub${n}Name`, l: `Subscriber ${n}: name`, t: "text", wide: true },
      { k: `sub${n}Type`, l: `Subscriber ${n}: type of securities`, t: "select", o: shares },
      { k: `sub${n}Qty`, l: `Subscriber ${n}: number of securities subscribed`, t: "number" },
      { k: `sub${n}Fv`, l: `Subscriber ${n}: face value per security (₹)`, t: "money" },
    ]),
    { k: "amendType", l: "Nature of amendment", t: "select", o: ml("amend_types"), when: amend, col: true },
    { k: "resDate", l: "Date of resolution", t: "date", when: amend },
    { k: "newName", l: "New name of the company", t: "text", wide: true, when: changes(NAME_CHG) },
    {
      k: "newObjects",
      l: "Main objects after the amendment",
      t: "textarea",
      wide: true,
      when: changes(OBJECTS_CHG),
    },
    {
      k: "newState",
      l: "New state of the registered office",
      t: "select",
      o: ml("states"),
      when: changes(SHIFT_AMD),
    },
    {
      k: "oldName",
      l: "Previous name of the company",
      t: "text",
      when: changes(NAME_CHG),
      hint: "Used for 'Formerly known as' on the letterhead for 2 years after the change",
    },
    {
      k: "acCount",
      l: "Number of lines of authorised capital",
      t: "number",
      when: acx,
      hint: "One line for each type / class of securities. For a change, enter the authorised capital after the change.",
    },
    ...numbered(10, acx, "acCount", (n) => [
      { k: `ac${n}Type`, l: `Authorised capital ${n}: type of securities`, t: "select", o: shares },
      { k: `ac${n}Class`, l: `Authorised capital ${n}: class (if any)`, t: "text" },
      { k: `ac${n}Qty`, l: `Authorised capital ${n}: number of securities`, t: "number" },
      { k: `ac${n}Fv`, l: `Authorised capital ${n}: face value per security (₹)`, t: "money" },
    ]),
    {
      k: "newAuthCap",
      l: "Total authorised capital (₹)",
      t: "money",
      when: acx,
      col: true,
      hint: "Worked out from the lines above (number × face value).",
    },
    { k: "reason", l: "Reason for amendment", t: "textarea", wide: true, when: amend },
    { k: "sh7", l: "SH-7 filed on", t: "date", when: capIncrease },
    { k: "mgt14", l: "MGT-14 filed on", t: "date", when: otherAmendment },
  ],
  docs: [
    { k: "doc", l: "MoA (as incorporated / amended)" },
    { k: "support", l: "Resolution, forms filed and challans", when: amend },
  ],
  due: [
    { f: "SH-7", from: "resDate", days: 30, done: "sh7", when: capIncrease },
    { f: "MGT-14", from: "resDate", days: 30, done: "mgt14", when: otherAmendment },
  ],
  sort: "date",
  describe: ({ event, amendType }) => joinNonEmpty(event, amendType),
  checks: (entry, ctx) => [
    ...(inc(entry) ? incorporationChecks(entry, ctx) : []),
    ...amendmentChecks(entry),
    ...(acx(entry) ? capitalChecks(entry, ctx) : []),
  ],
  autofill(draft, changedKey, helpers) {
    const { ctx, put, follow } = helpers;
    incorporationDate(draft, changedKey, helpers);
    if (inc(draft) && (changedKey === "event" || changedKey === "*")) {
      if (isOpcCtx(ctx)) put("subCount", 1);
      put("incName", ctx.company.name);
    }
    if (isChange(draft, NAME_CHG) && isDate(draft.date)) {
      const before = moaNow(withoutEntry(ctx, draft.id), addDays(draft.date, -1));
      // The company may have its new name already.
      const known = norm(ctx.company.name) === norm(draft.newName) ? "" : ctx.company.name;
      follow("oldName", before.name || known);
    }
    const total = acx(draft) ? totalAuthCap(acLines(draft)) : 0;
    if (total > 0 && String(total) !== str(draft.newAuthCap)) {
      // The total follows its lines, also where somebody typed it.
      draft.newAuthCap = "";
      put("newAuthCap", total);
    }
  },
};
