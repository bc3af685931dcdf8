import { groupBy } from "@/rules/groupBy";
import { boardDates, meetingOn, meetings, yes } from "@/rules/secretarial/common/context";
import { daysBetween, fmtD, isDate } from "@/rules/secretarial/common/dates";
import { counter } from "@/rules/secretarial/common/findings";
import { ml } from "@/rules/secretarial/common/masterLists";
import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type {
  AutofillHelpers,
  RegisterCheck,
  RegisterDef,
  RegisterEntry,
  RulesContext,
} from "@/rules/secretarial/common/model";
import {
  inr,
  joinNonEmpty,
  norm,
  num,
  removeFloatError,
  str,
} from "@/rules/secretarial/common/textAndNumbers";
import { authCapAt } from "@/rules/secretarial/shares/authorisedCapital";
import { isCertNoUsed, nextCert, nextDist } from "@/rules/secretarial/shares/certificateNumbers";
import { createOverlapFinder, rangeCheck } from "@/rules/secretarial/shares/distinctiveNumbers";
import { allotteeOf, fillFolio, findFolio, folioCheck, nextFolio } from "@/rules/secretarial/shares/folios";
import { allHolderNames } from "@/rules/secretarial/shares/holders";
import {
  CIN,
  JH_ALLOT,
  JOINT_HOLDER,
  jointFields,
  LLPIN,
  PAN,
  REG_NO_TYPES,
  validateJoint,
} from "@/rules/secretarial/shares/jointHolders";
import { clsOf, missingValuesCheck, paidUpOn } from "@/rules/secretarial/shares/members";
import {
  classField,
  dematFields,
  lsfFields,
  secAutofill,
  secClassDematChecks,
} from "@/rules/secretarial/shares/securities";
import { SUBSCRIBER_ALLOTMENT, subIssues } from "@/rules/secretarial/shares/subscribers";

/** Whether the allotment isn't one to the subscribers: the first shareholders, who signed the memorandum (MoA). */
const notSub = ({ allotType }: RegisterEntry) => allotType !== SUBSCRIBER_ALLOTMENT;
/** Whether the issue may need a valuation and the shareholders' approval. */
const priced = ({ allotType }: RegisterEntry) =>
  !["Bonus", "Rights", SUBSCRIBER_ALLOTMENT].includes(str(allotType));
const hasShareholderType =
  (...types: readonly string[]) =>
  ({ shareholderType }: RegisterEntry) =>
    types.includes(str(shareholderType));
/** Returns a condition for fields that depend on another field. */
const isFilled = (key: string) => (entry: RegisterEntry) => str(entry[key]) !== "";

const getIssuePrice = ({ issuePrice, fv, premium }: RegisterEntry) =>
  num(issuePrice) || removeFloatError(num(fv) + num(premium));

/** For each type of securities, a function that finds the allotments whose distinctive numbers overlap a range. */
const overlapFinders = memoizeByContext((ctx) => {
  const ranges = ctx
    .all("allot")
    .map((entry) => ({ entry, from: num(entry.distFrom), to: num(entry.distTo) }))
    .filter(({ from, to }) => from && to);
  const rangesByType = groupBy(ranges, ({ entry }) => entry.secType);
  return new Map([...rangesByType].map(([type, rangesOfType]) => [type, createOverlapFinder(rangesOfType)]));
});

/** Checks a private placement or a preferential issue, which offer securities only to selected people. */
function placementChecks(entry: RegisterEntry) {
  const { out, bad, warn, before } = counter();
  const { shDate, moneyDate, allotDate, offerDate } = entry;
  if (!str(shDate)) {
    bad(
      "Private placement / preferential issue needs a special resolution. No shareholders' approval date entered.",
    );
  }
  const days = isDate(moneyDate) && isDate(allotDate) ? daysBetween(moneyDate, allotDate) : 0;
  if (days > 60) {
    bad(
      `Allotted ${days} days after money was received. Section 42 allows 60 days, after which the money must be refunded.`,
    );
  }
  if (!str(entry.valDate) && !str(entry.valReportDate)) {
    warn("No valuation report date entered for a priced issue.");
  }
  before(shDate, offerDate, "Offer letter is dated before the special resolution.");
  return out;
}

function allotChecks(entry: RegisterEntry, ctx: RulesContext): RegisterCheck[] {
  const { out, bad, warn, info, before } = counter();
  const { id, secType, certNo, boardDate, shDate, offerDate, moneyDate, allotDate } = entry;
  const type = str(entry.allotType);
  const qty = num(entry.qty);

  missingValuesCheck(ALLOT, entry, ctx, bad);
  if (type === SUBSCRIBER_ALLOTMENT) {
    const allottee = norm(entry.allottee);
    for (const { m, name } of subIssues(ctx, entry, "allot")) {
      if (name === undefined || name === allottee) warn(m);
    }
  }

  const price = getIssuePrice(entry);
  const amount = num(entry.amount);
  const expectedAmount = removeFloatError(qty * price);
  const surplus = amount - expectedAmount;
  if (
    expectedAmount &&
    str(entry.amount) &&
    Math.abs(surplus) >= 1 &&
    Math.abs(surplus - num(entry.surplus)) >= 1
  ) {
    warn(
      `Amount received ₹${inr(amount)} vs ₹${inr(expectedAmount)} for ${inr(qty)} × ₹${inr(price)}. ${surplus > 0 ? "Surplus" : "Deficit"} of ₹${inr(Math.abs(surplus))} should be recorded.`,
    );
  }

  rangeCheck(entry, bad);
  const range = { from: num(entry.distFrom), to: num(entry.distTo) };
  const overlaps = range.from && range.to ? overlapFinders(ctx).get(secType)?.(range) : undefined;
  for (const { entry: other } of overlaps ?? []) {
    if (other.id === id) continue;
    bad(
      `Distinctive numbers overlap with allotment to ${str(other.allottee) || "another holder"} (${str(other.distFrom)}–${str(other.distTo)}).`,
    );
  }

  if (type === "Private Placement" || type === "Preferential") out.push(...placementChecks(entry));
  if (type === "Rights" && isDate(offerDate) && isDate(allotDate) && daysBetween(offerDate, allotDate) < 15) {
    warn(
      "Rights offer must stay open at least 15 days. Allotment is less than 15 days after the offer letter.",
    );
  }
  before(boardDate, allotDate, "Board approval date is after the allotment date.", "bad");
  before(offerDate, moneyDate, "Money was received before the offer letter date.");
  before(
    moneyDate,
    allotDate,
    "Allotment date is before money was received.",
    type === "Bonus" ? "info" : "bad",
  );

  const kind = clsOf(secType);
  if (isDate(allotDate) && kind && kind !== "deb") {
    const { cap, src } = authCapAt(ctx, allotDate);
    const paidUp = removeFloatError(
      paidUpOn(ctx, { asOf: allotDate, exceptId: id }) + removeFloatError(qty * num(entry.fv)),
    );
    if (cap && paidUp > cap) {
      bad(
        `Paid-up capital after this allotment (₹${inr(paidUp)}) exceeds authorised capital of ₹${inr(cap)} (${src}). Record the change in authorised capital in the MoA register first.`,
      );
    }
  }

  folioCheck(ctx, allotteeOf(entry), id, warn);
  if (isCertNoUsed(ctx, certNo, id)) bad(`Certificate no. ${str(certNo)} is already used.`);
  if (meetings(ctx).length) {
    if (isDate(boardDate) && !meetingOn(ctx, boardDate, ["Board Meeting"])) {
      info(`No board meeting recorded on ${fmtD(boardDate)} in the Meetings register.`);
    }
    if (isDate(shDate) && !meetingOn(ctx, shDate, ["AGM", "EGM"])) {
      info(`No AGM or EGM recorded on ${fmtD(shDate)} in the Meetings register.`);
    }
  }
  return [...out, ...secClassDematChecks(entry, ctx, "allotment")];
}

/**
 * Fills in the distinctive numbers, which identify each single share. They continue after those of the earlier
 * allotments of the same type.
 */
function fillDistinctiveNumbers(
  draft: RegisterEntry,
  changedKey: string,
  { ctx, put, auto }: AutofillHelpers,
) {
  const qty = num(draft.qty);
  if (qty <= 0) return;
  if (["qty", "secType", "*"].includes(changedKey) && str(draft.secType)) {
    const canFill = !str(draft.distFrom) || auto.has("distFrom");
    const from = canFill ? nextDist(ctx, draft.secType, draft.id) : num(draft.distFrom);
    put("distFrom", from);
    put("distTo", from + qty - 1);
  }
  if (changedKey === "distFrom" && num(draft.distFrom) > 0) put("distTo", num(draft.distFrom) + qty - 1);
}

function fillPriceAndSurplus(draft: RegisterEntry, changedKey: string, { follow }: AutofillHelpers) {
  const hasPrice = str(draft.fv) || str(draft.premium);
  if (["fv", "premium", "*"].includes(changedKey)) {
    follow("issuePrice", hasPrice ? removeFloatError(num(draft.fv) + num(draft.premium)) : "");
  }
  if (!["amount", "qty", "fv", "premium", "issuePrice", "*"].includes(changedKey)) return;
  const price = getIssuePrice(draft);
  const isCalculable = str(draft.amount) && num(draft.qty) > 0 && price;
  // Calculated in paise, because the floating-point error of an amount in rupees could round half a paisa down.
  const paise =
    removeFloatError(num(draft.amount) * 100) -
    removeFloatError(removeFloatError(num(draft.qty) * price) * 100);
  follow("surplus", isCalculable ? Math.round(paise) / 100 : "");
}

/** Allotments: the company issues new securities. Each person who receives some (allottee) has an entry. */
export const ALLOT: RegisterDef = {
  key: "allot",
  fields: [
    { k: "allotType", l: "Type of allotment", t: "select", o: ml("allot_types"), col: true },
    { k: "secType", l: "Type of securities", t: "select", o: ml("security_types"), col: true },
    classField,
    {
      k: "allottee",
      l: "Name of allottee",
      t: "text",
      col: true,
      list: (_entry, ctx) => allHolderNames(ctx),
    },
    { k: "shareholderType", l: "Type of shareholder", t: "select", o: ml("shareholder_types"), col: true },
    { k: "shareholderPAN", l: "PAN", t: "text", when: hasShareholderType("Individual"), col: true, ...PAN },
    {
      k: "jointHolderCount",
      l: "Number of joint holders",
      t: "number",
      when: hasShareholderType(JOINT_HOLDER),
      col: true,
      hint: "Enter the number of joint holders",
    },
    {
      k: "shareholderTypeOther",
      l: "If others, please specify",
      t: "text",
      when: hasShareholderType("Others"),
      col: true,
    },
    { k: "shareholderCIN", l: "CIN", t: "text", when: hasShareholderType("Company"), col: true, ...CIN },
    { k: "shareholderLLPIN", l: "LLPIN", t: "text", when: hasShareholderType("LLP"), col: true, ...LLPIN },
    {
      k: "shareholderRegistrationNo",
      l: "Registration number",
      t: "text",
      when: hasShareholderType(...REG_NO_TYPES),
      col: true,
    },
    {
      k: "folio",
      l: "Folio no.",
      t: "text",
      mono: true,
      hint: "Filled from the register of members when the allottee already holds shares",
    },
    { k: "valDate", l: "Valuation date", t: "date", when: priced },
    { k: "valReportDate", l: "Valuation report date", t: "date", when: priced },
    {
      k: "valuationObtained",
      l: "Whether valuation was obtained?",
      t: "yesno",
      when: ({ allotType }) => allotType === "Conversion of Loan",
    },
    { k: "boardDate", l: "Board approval date", t: "date", when: notSub, list: boardDates },
    { k: "shDate", l: "Shareholders' approval date", t: "date", when: priced, hint: "If any" },
    { k: "mgt14Date", l: "MGT-14 filed on", t: "date", when: isFilled("shDate") },
    { k: "offerDate", l: "Offer letter date", t: "date", when: notSub },
    { k: "moneyDate", l: "Money received on", t: "date" },
    { k: "amount", l: "Amount received (₹)", t: "money" },
    {
      k: "surplus",
      l: "Surplus / (deficit) (₹)",
      t: "money",
      hint: "Calculated from amount received less number × issue price",
    },
    {
      k: "surplusTreat",
      l: "Treatment of surplus / deficit",
      t: "text",
      wide: true,
      when: ({ surplus }) => num(surplus) !== 0,
    },
    { k: "allotDate", l: "Date of allotment", t: "date", when: notSub, col: true },
    { k: "certNo", l: "Certificate no.", t: "text", mono: true },
    { k: "qty", l: "Number of securities", t: "number", col: true },
    { k: "distFrom", l: "Distinctive no. from", t: "number", mono: true },
    { k: "distTo", l: "Distinctive no. to", t: "number", mono: true },
    { k: "fv", l: "Face value (₹)", t: "money" },
    { k: "premium", l: "Premium (₹)", t: "money" },
    { k: "issuePrice", l: "Issue price (₹)", t: "money", hint: "Face value + premium" },
    { k: "pas3", l: "PAS-3 filed on", t: "date", when: notSub },
    { k: "certIssued", l: "Share certificates issued?", t: "yesno" },
    ...dematFields("Credit of the securities to the holder's demat account through the depository"),
    { k: "fcgprReq", l: "FC-GPR required?", t: "yesno" },
    { k: "fcgprDate", l: "FC-GPR filed on", t: "date", when: yes("fcgprReq") },
    ...lsfFields("fcgprReq"),
    ...jointFields(JH_ALLOT),
  ],
  docs: [
    {
      k: "val",
      l: "Valuation report",
      when: ({ valDate, valReportDate }) => str(valDate) !== "" || str(valReportDate) !== "",
    },
    { k: "board", l: "Board resolution (approval)" },
    { k: "sh", l: "Shareholders' approval documents", when: isFilled("shDate") },
    { k: "mgt14", l: "MGT-14 form and challan", when: isFilled("shDate") },
    { k: "offer", l: "Offer letter (PAS-4)", when: isFilled("offerDate") },
    {
      k: "bank",
      l: "Bank statement / FIRC",
      when: ({ allotType }) => !["Bonus", "ESOP"].includes(str(allotType)),
    },
    { k: "allotRes", l: "Allotment resolution and list of allottees" },
    { k: "pas3", l: "PAS-3 form and challan", when: notSub },
    { k: "cert", l: "Share certificates", when: yes("certIssued") },
    { k: "fcgpr", l: "FC-GPR approval mail", when: yes("fcgprReq") },
    { k: "lsf", l: "LSF bank statement", when: yes("fcgprReq", "lsf") },
  ],
  due: [
    { f: "PAS-3", from: "allotDate", days: 15, done: "pas3", when: notSub },
    {
      f: "Share certificates",
      from: "allotDate",
      days: 60,
      done: ({ certIssued, allotDate }) => (certIssued === "Yes" ? allotDate : ""),
      when: ({ secType }) => secType !== "Debentures",
    },
    { f: "FC-GPR", from: "allotDate", days: 30, done: "fcgprDate", when: yes("fcgprReq") },
    { f: "MGT-14", from: "shDate", days: 30, done: "mgt14Date", when: isFilled("shDate") },
  ],
  sort: "allotDate",
  checks: allotChecks,
  describe({ allotType, allottee, qty, secClass, secType }) {
    const securities = (str(secClass) || str(secType)).toLowerCase();
    return joinNonEmpty(allotType, allottee, num(qty) ? `${inr(qty)} ${securities}` : "");
  },
  validate(entry) {
    const { shareholderCIN, shareholderLLPIN, shareholderPAN } = entry;
    if (hasShareholderType("Company")(entry) && !CIN.pattern.test(str(shareholderCIN))) {
      return {
        field: "shareholderCIN",
        message:
          "Invalid shareholder CIN. It must be 21 characters: 1 letter, 5 digits, 2 state letters, 4 year digits, 3 status letters and 6 digits.",
      };
    }
    if (hasShareholderType("LLP")(entry) && !LLPIN.pattern.test(str(shareholderLLPIN))) {
      return {
        field: "shareholderLLPIN",
        message: "Invalid LLPIN. It must be in the format AAA-1234.",
      };
    }
    if (hasShareholderType("Individual")(entry) && !PAN.pattern.test(str(shareholderPAN))) {
      return { field: "shareholderPAN", message: "Enter a valid PAN for the individual shareholder." };
    }
    return validateJoint(JH_ALLOT, entry);
  },
  autofill(draft, changedKey, helpers) {
    const { ctx, isNew, put } = helpers;
    const isOpening = isNew && changedKey === "*";
    if (changedKey === "allottee" && str(draft.allottee)) {
      const knownFolio = findFolio(ctx, allotteeOf(draft), draft.id);
      fillFolio(draft, "folio", draft.allottee, knownFolio, helpers, nextFolio(ctx, draft.id));
    }
    if (isOpening) put("certNo", nextCert(ctx, draft.id));
    fillDistinctiveNumbers(draft, changedKey, helpers);
    fillPriceAndSurplus(draft, changedKey, helpers);
    if (isOpening && !str(draft.allotType) && !ctx.all("allot").length) {
      put("allotType", SUBSCRIBER_ALLOTMENT);
    }
    secAutofill(draft, changedKey, helpers);
    if (isOpening && ctx.company.fdi === "Yes") put("fcgprReq", "Yes");
  },
};
