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
import { hasAmendType, moaNow, NAME_CHANGE, OBJECTS_CHANGE, SHIFT_AMD } from "./moaPosition";

/** Whether an entry contains the authorised capital. */
const acx = (entry: RegisterEntry) => inc(entry) || capIncrease(entry);
/** Returns a condition for fields that only one type of amendment has. */
const whenAmendType = (amendType: string) => (entry: RegisterEntry) => hasAmendType(entry, amendType);
const isNonCapitalAmendment = (entry: RegisterEntry) => amend(entry) && !capIncrease(entry);
const shareTypeOptions = ml("security_types", (types) => types.filter((type) => type !== "Debentures"));

/** Repeats a group of fields up to `maximum` times. The field `countKey` contains how many groups are visible. */
const numberedFields = (
  maximum: number,
  when: (entry: RegisterEntry) => boolean,
  countKey: string,
  createFields: (n: number) => RegisterField[],
): RegisterField[] =>
  Array.from({ length: maximum }, (_, index) => index + 1).flatMap((n) =>
    createFields(n).map((field) => ({ ...field, when: (entry) => when(entry) && num(entry[countKey]) >= n })),
  );

/** Lists the names of the values that are empty or 0: "name, face value". */
const listMissingValues = (values: readonly [value: string | number, name: string][]) =>
  values
    .filter(([value]) => !value)
    .map(([, name]) => name)
    .join(", ");

function incorporationChecks(entry: RegisterEntry, ctx: RulesContext) {
  const { out, warn, info } = counter();
  for (const { m } of subIssues(ctx, entry, "moa")) warn(m);
  const count = num(entry.subCount);
  const [minimumText, minimum] = isOpcCtx(ctx)
    ? ["A One Person Company needs 1 subscriber", 1]
    : ctx.company.kind === "Public Limited"
      ? ["A public company needs at least 7 subscribers", 7]
      : ["A private company needs at least 2 subscribers", 2];
  if (!count) info("Enter the number of subscribers to the MoA.");
  else if (count < minimum) warn(`${minimumText}; ${count} entered.`);
  for (const [index, { n, t, q, f }] of subscriberSlots(entry).entries()) {
    const missing = listMissingValues([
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

/** Checks the authorised capital: the maximum amount of shares that the memorandum allows the company to issue. */
function capitalChecks(entry: RegisterEntry, ctx: RulesContext) {
  const { out, warn, info } = counter();
  if (!num(entry.acCount)) {
    info(`Enter the authorised capital ${inc(entry) ? "at incorporation" : "after this change"}.`);
  }
  for (const [index, { t, q, f }] of acLines(entry).entries()) {
    const missing = listMissingValues([
      [t, "type of securities"],
      [q, "number of securities"],
      [f, "face value"],
    ]);
    if (missing) info(`Authorised capital ${index + 1}: enter the ${missing}.`);
  }
  if (!capIncrease(entry)) return out;

  const { resDate, date, id } = entry;
  const resolutionDate = isDate(resDate) ? resDate : isDate(date) ? date : today();
  const capital = num(entry.newAuthCap);
  const oldCapital = authCapAt(withoutEntry(ctx, id), addDays(resolutionDate, -1)).cap;
  const paidUp = paidUpOn(ctx, { asOf: resolutionDate, exceptId: undefined });
  if (capital && capital === oldCapital) info(`The authorised capital is unchanged at ₹${inr(oldCapital)}.`);
  if (capital && paidUp > capital) {
    warn(`The new authorised capital ₹${inr(capital)} is below the paid-up capital of ₹${inr(paidUp)}.`);
  }
  if (isDate(resDate) && meetings(ctx).length && !meetingOn(ctx, resDate, ["AGM", "EGM"])) {
    info(`No AGM or EGM recorded on ${fmtD(resDate)} in the Meetings register.`);
  }
  return out;
}

/** Reports the missing values of an amendment. */
function amendmentChecks(entry: RegisterEntry) {
  const { out, info } = counter();
  if (hasAmendType(entry, NAME_CHANGE) && !str(entry.newName)) info("Enter the new name of the company.");
  if (hasAmendType(entry, OBJECTS_CHANGE) && !str(entry.newObjects)) {
    info("Enter the main objects after the amendment.");
  }
  if (hasAmendType(entry, SHIFT_AMD) && !entry.newState) {
    info("Select the new state of the registered office.");
  }
  return out;
}

/** The memorandum of association (MoA): its contents at the incorporation, and each amendment. */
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
    ...numberedFields(20, inc, "subCount", (n) => [
      { k: `sub${n}Name`, l: `Subscriber ${n}: name`, t: "text", wide: true },
      { k: `sub${n}Type`, l: `Subscriber ${n}: type of securities`, t: "select", o: shareTypeOptions },
      { k: `sub${n}Qty`, l: `Subscriber ${n}: number of securities subscribed`, t: "number" },
      { k: `sub${n}Fv`, l: `Subscriber ${n}: face value per security (₹)`, t: "money" },
    ]),
    { k: "amendType", l: "Nature of amendment", t: "select", o: ml("amend_types"), when: amend, col: true },
    { k: "resDate", l: "Date of resolution", t: "date", when: amend },
    { k: "newName", l: "New name of the company", t: "text", wide: true, when: whenAmendType(NAME_CHANGE) },
    {
      k: "newObjects",
      l: "Main objects after the amendment",
      t: "textarea",
      wide: true,
      when: whenAmendType(OBJECTS_CHANGE),
    },
    {
      k: "newState",
      l: "New state of the registered office",
      t: "select",
      o: ml("states"),
      when: whenAmendType(SHIFT_AMD),
    },
    {
      k: "oldName",
      l: "Previous name of the company",
      t: "text",
      when: whenAmendType(NAME_CHANGE),
      hint: "Used for 'Formerly known as' on the letterhead for 2 years after the change",
    },
    {
      k: "acCount",
      l: "Number of lines of authorised capital",
      t: "number",
      when: acx,
      hint: "One line for each type / class of securities. For a change, enter the authorised capital after the change.",
    },
    ...numberedFields(10, acx, "acCount", (n) => [
      { k: `ac${n}Type`, l: `Authorised capital ${n}: type of securities`, t: "select", o: shareTypeOptions },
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
    { k: "mgt14", l: "MGT-14 filed on", t: "date", when: isNonCapitalAmendment },
  ],
  docs: [
    { k: "doc", l: "MoA (as incorporated / amended)" },
    { k: "support", l: "Resolution, forms filed and challans", when: amend },
  ],
  due: [
    { f: "SH-7", from: "resDate", days: 30, done: "sh7", when: capIncrease },
    { f: "MGT-14", from: "resDate", days: 30, done: "mgt14", when: isNonCapitalAmendment },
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
    if (hasAmendType(draft, NAME_CHANGE) && isDate(draft.date)) {
      const previousPosition = moaNow(withoutEntry(ctx, draft.id), addDays(draft.date, -1));
      // If the company's record already has the new name, the old one isn't known.
      const currentName = norm(ctx.company.name) === norm(draft.newName) ? "" : ctx.company.name;
      follow("oldName", previousPosition.name || currentName);
    }
    const total = acx(draft) ? totalAuthCap(acLines(draft)) : 0;
    if (total > 0 && String(total) !== str(draft.newAuthCap)) {
      // The lines of capital determine the total, even if the user has typed another one.
      draft.newAuthCap = "";
      put("newAuthCap", total);
    }
  },
};
