import { boardDates } from "@/rules/secretarial/common/context";
import { today } from "@/rules/secretarial/common/dates";
import { counter } from "@/rules/secretarial/common/findings";
import { ml } from "@/rules/secretarial/common/masterLists";
import type {
  AutofillHelpers,
  RegisterCheck,
  RegisterDef,
  RegisterEntry,
  RegisterField,
  RulesContext,
} from "@/rules/secretarial/common/model";
import {
  inr,
  joinNonEmpty,
  norm,
  num,
  readLeadingInteger,
  removeFloatError,
  splitList,
  str,
} from "@/rules/secretarial/common/textAndNumbers";
import {
  certResults,
  isCertNoUsed,
  nextCert,
  type ResultingCertificate,
} from "@/rules/secretarial/shares/certificateNumbers";
import { liveNos } from "@/rules/secretarial/shares/certificates";
import { fillFolio, findFolio } from "@/rules/secretarial/shares/folios";
import { tName } from "@/rules/secretarial/shares/holders";
import { members } from "@/rules/secretarial/shares/members";
import {
  findOriginal,
  holderCheck,
  type OriginalCertificate,
  usedUpCheck,
} from "@/rules/secretarial/shares/originalCertificates";
import { classField } from "@/rules/secretarial/shares/securities";

/** The maximum number of certificates in one split or consolidation. */
const MAX_CERTIFICATES = 20;
const POSITIONS = Array.from({ length: MAX_CERTIFICATES }, (_, index) => index + 1);
const readCount = (value: unknown) => Math.min(Math.max(readLeadingInteger(value), 0), MAX_CERTIFICATES);

/** A split replaces one certificate by several. */
const isS = ({ eventType }: RegisterEntry) => eventType === "Split";
/** A consolidation replaces several certificates by one. */
const isC = ({ eventType }: RegisterEntry) => eventType === "Consolidation";
const notS = (entry: RegisterEntry) => !isS(entry);

/** Creates a function that finds a certificate by its number, as it was on the date of the event. */
const createOriginalFinder = (ctx: RulesContext, event: RegisterEntry) => (no: unknown) =>
  findOriginal(ctx, "certev", event, no);
/** Whether earlier entries have left shares on a certificate. Otherwise, no values are filled in from it. */
const hasSharesLeft = (original: OriginalCertificate | undefined): original is OriginalCertificate =>
  !!original && !original.isUsedUp;
const sumQuantities = (quantities: readonly unknown[]) =>
  quantities.reduce<number>((sum, qty) => removeFloatError(sum + num(qty)), 0);

/** Checks each new certificate on its own. */
function newCertificateChecks(
  { id }: RegisterEntry,
  results: readonly ResultingCertificate[],
  ctx: RulesContext,
) {
  const { out, bad, warn } = counter();
  for (const [index, { no, qty, distFrom, distTo }] of results.entries()) {
    const label = results.length > 1 ? `Resulting certificate ${index + 1}` : "New certificate";
    const isRepeated = results.slice(0, index).some((earlier) => norm(earlier.no) === norm(no));
    if (!no) bad(`${label}: enter the certificate number.`);
    else if (isRepeated || isCertNoUsed(ctx, no, id)) bad(`${label}: certificate no. ${no} is already used.`);
    if (!num(qty)) warn(`${label}: enter the number of securities.`);
    const numberCount = num(distTo) - num(distFrom) + 1;
    if (num(qty) && num(distFrom) && num(distTo) && numberCount !== num(qty)) {
      bad(
        `${label}: distinctive range ${str(distFrom)}–${str(distTo)} covers ${inr(numberCount)} shares, not ${inr(qty)}.`,
      );
    }
  }
  return out;
}

function splitChecks(
  entry: RegisterEntry,
  results: readonly ResultingCertificate[],
  originals: readonly OriginalCertificate[],
) {
  const { out, bad, warn } = counter();
  const [original] = originals;
  const originalQty = sumQuantities(originals.map(({ qty }) => qty));
  if (readLeadingInteger(entry.resultCount) < 2) warn("A split produces at least two certificates.");
  const newQty = sumQuantities(results.map(({ qty }) => qty));
  if (original && newQty !== originalQty) {
    bad(
      `The new certificates total ${inr(newQty)} shares but certificate ${original.no} has ${inr(originalQty)}.`,
    );
  }
  const ranges = results.map(({ distFrom, distTo }) => ({ from: num(distFrom), to: num(distTo) }));
  for (const [index, range] of ranges.entries()) {
    for (const [otherIndex, { from, to }] of ranges.entries()) {
      if (otherIndex > index && range.from && from && range.from <= to && from <= range.to) {
        bad(`Distinctive numbers of resulting certificates ${index + 1} and ${otherIndex + 1} overlap.`);
      }
    }
  }
  if (!original?.distFrom) return out;
  for (const [index, { from, to }] of ranges.entries()) {
    if (from && (from < original.distFrom || to > original.distTo)) {
      warn(
        `Resulting certificate ${index + 1} falls outside the distinctive numbers ${original.dist} of certificate ${original.no}.`,
      );
    }
  }
  return out;
}

function certevChecks(entry: RegisterEntry, ctx: RulesContext): RegisterCheck[] {
  const { out, bad, warn } = counter();
  const eventType = str(entry.eventType);
  const results = certResults(entry);
  const originalNos = splitList(entry.fromCert);
  const foundOriginals = originalNos.map(createOriginalFinder(ctx, entry));
  const originals = foundOriginals.filter((original) => original !== undefined);
  const newQty = sumQuantities(results.map(({ qty }) => qty));
  const originalQty = sumQuantities(originals.map(({ qty }) => qty));
  const isQtyDifferent = originals.length > 0 && originals.every(hasSharesLeft) && newQty !== originalQty;

  if (!eventType) warn("Select the event.");
  out.push(...newCertificateChecks(entry, results, ctx));
  for (const [index, no] of originalNos.entries()) {
    if (foundOriginals[index]) continue;
    warn(
      `Original certificate ${no} is not in the register (no allotment or certificate entry has that number).`,
    );
  }
  if (isS(entry)) out.push(...splitChecks(entry, results, originals.filter(hasSharesLeft)));
  if (isC(entry)) {
    if (originalNos.length < 2) {
      warn(
        "A consolidation combines two or more certificates. Enter the number of originals and each certificate number.",
      );
    }
    if (isQtyDifferent)
      bad(`The new certificate has ${inr(newQty)} shares but the originals total ${inr(originalQty)}.`);
  }
  const isReplaced = /^(Replacement|Renewal)/.test(eventType);
  if (isReplaced && isQtyDifferent) {
    warn(`The new certificate has ${inr(newQty)} shares but the original has ${inr(originalQty)}.`);
  }
  if ((isS(entry) || isReplaced) && !originalNos.length) {
    warn("Enter the number of the original certificate. Until then, both certificates are shown as valid.");
  }
  for (const original of originals) usedUpCheck(original, entry.date, bad);
  if (isC(entry) && new Set(originals.map(({ holder }) => norm(holder))).size > 1) {
    warn(
      "The original certificates are held by different holders. A consolidation combines certificates of one holder.",
    );
  } else if (isS(entry) || isC(entry) || isReplaced) {
    holderCheck(originals, entry, "The new certificate names another holder or folio.", warn);
  }
  if (!str(entry.date)) warn("Enter the date of issue of the new certificate(s).");
  return out;
}

/** Fills in the values that a new certificate has in common with its original. */
function fillFromOriginal(original: OriginalCertificate | undefined, { put }: AutofillHelpers) {
  if (!original) return;
  put("secType", original.sec);
  put("secClass", original.cls);
  put("holder", original.holder);
  put("folio", original.folio);
}

/** Fills in distinctive numbers. Without a complete `range`, clears the ones that were filled in automatically. */
function fillDistinctiveNumbers(
  { put, clear }: AutofillHelpers,
  prefix: "dist" | `rc${number}`,
  range?: [number, number],
) {
  const [from, to] = range ?? [];
  if (from && to) {
    put(`${prefix}From`, from);
    put(`${prefix}To`, to);
  } else {
    clear(`${prefix}From`);
    clear(`${prefix}To`);
  }
}

/** Fills in the numbers of the new certificates, and distributes the original's securities among them. */
function fillSplit(draft: RegisterEntry, changedKey: string, helpers: AutofillHelpers) {
  const { ctx, put, auto } = helpers;
  const found = createOriginalFinder(ctx, draft)(splitList(draft.fromCert)[0]);
  const original = hasSharesLeft(found) ? found : undefined;
  fillFromOriginal(original, helpers);
  const results = POSITIONS.slice(0, readCount(draft.resultCount));
  const firstNo = nextCert(ctx, draft.id);
  for (const n of results) put(`rc${n}No`, firstNo + n - 1);

  if (original && results.length && ["*", "eventType", "fromCert", "resultCount"].includes(changedKey)) {
    const qtyEach = Math.floor(original.qty / results.length);
    const remainder = removeFloatError(original.qty - qtyEach * results.length);
    for (const n of results)
      put(`rc${n}Qty`, n === results.length ? removeFloatError(qtyEach + remainder) : qtyEach);
  }

  let lastNumber = 0;
  for (const n of results) {
    const [from, to] = [`rc${n}From`, `rc${n}To`];
    const qty = num(draft[`rc${n}Qty`]);
    const canFill = !str(draft[from]) || auto.has(from);
    const nextNumber = n === 1 ? (original?.distFrom ?? 0) : lastNumber && lastNumber + 1;
    const start = canFill ? nextNumber : num(draft[from]);
    const last = start > 0 && qty > 0 ? start + qty - 1 : 0;
    fillDistinctiveNumbers(helpers, `rc${n}`, [start, last]);
    lastNumber = num(draft[to]) || last;
  }
}

function fillConsolidation(draft: RegisterEntry, helpers: AutofillHelpers) {
  const { ctx, put } = helpers;
  const numbers = POSITIONS.slice(0, readCount(draft.fromCount))
    .map((n) => str(draft[`orig${n}`]))
    .filter(Boolean);
  // The share certificate register reads the original numbers of all events from this field.
  draft.fromCert = numbers.join(", ");
  put("certNo", nextCert(ctx, draft.id));
  const originals = numbers.map(createOriginalFinder(ctx, draft)).filter(hasSharesLeft);
  if (!originals.length) return;
  fillFromOriginal(originals[0], helpers);
  const qty = sumQuantities(originals.map(({ qty }) => qty));
  put("qty", qty);
  const from = Math.min(...originals.map(({ distFrom }) => distFrom));
  const to = Math.max(...originals.map(({ distTo }) => distTo));
  const areNumbersContinuous =
    originals.every(({ distFrom, distTo }) => distFrom && distTo) && to - from + 1 === qty;
  fillDistinctiveNumbers(helpers, "dist", areNumbersContinuous ? [from, to] : undefined);
}

/** Fills in the new certificate of an event that isn't a split or a consolidation. */
function fillReplacement(draft: RegisterEntry, helpers: AutofillHelpers) {
  const { ctx, put, auto } = helpers;
  put("certNo", nextCert(ctx, draft.id));
  const [no] = splitList(draft.fromCert);
  const transfer =
    no && draft.eventType === "Issued on transfer"
      ? ctx.all("transfer").find(({ certNo }) => norm(certNo) === norm(no))
      : undefined;
  const original = createOriginalFinder(ctx, draft)(no);
  if (transfer && !original?.isUsedUp) {
    put("holder", tName(transfer));
    put("folio", transfer.folioTo);
    for (const key of ["qty", "distFrom", "distTo", "secType", "secClass"]) put(key, transfer[key]);
  } else if (hasSharesLeft(original)) {
    fillFromOriginal(original, helpers);
    if (draft.eventType !== "Other") {
      put("qty", original.qty);
      fillDistinctiveNumbers(helpers, "dist", [original.distFrom, original.distTo]);
    }
  }
  const [from, qty] = [num(draft.distFrom), num(draft.qty)];
  if (!auto.has("distFrom") && from > 0 && qty > 0) put("distTo", from + qty - 1);
}

const resultFields: RegisterField[] = POSITIONS.flatMap((n) => {
  const when = (entry: RegisterEntry) => isS(entry) && num(entry.resultCount) >= n;
  const label = `Resulting certificate ${n} –`;
  return [
    { k: `rc${n}No`, l: `${label} number`, t: "text", mono: true, when },
    { k: `rc${n}Qty`, l: `${label} number of securities`, t: "number", when },
    { k: `rc${n}From`, l: `${label} distinctive no. from`, t: "number", mono: true, when },
    { k: `rc${n}To`, l: `${label} distinctive no. to`, t: "number", mono: true, when },
  ];
});

/** Certificate events: new share certificates replace others, for example after a split or a loss. */
export const CERTEV: RegisterDef = {
  key: "certev",
  fields: [
    { k: "eventType", l: "Event", t: "select", o: ml("cert_events"), col: true },
    { k: "date", l: "Date of issue of new certificate(s)", t: "date", col: true },
    {
      k: "fromCert",
      l: "Original certificate no. surrendered / cancelled",
      t: "text",
      mono: true,
      col: true,
      when: (entry) => !isC(entry),
      list: liveNos,
      hint: "For a split, the certificate being split",
      keepHidden: true,
    },
    {
      k: "fromCount",
      l: "Number of original certificates to be consolidated",
      t: "number",
      when: isC,
      hint: "Enter 2 or more",
    },
    {
      k: "resultCount",
      l: "Number of resulting certificates",
      t: "number",
      when: isS,
      hint: "Enter 2 or more",
    },
    ...POSITIONS.map(
      (n): RegisterField => ({
        k: `orig${n}`,
        l: `Original certificate ${n} – number`,
        t: "text",
        mono: true,
        when: (entry) => isC(entry) && num(entry.fromCount) >= n,
        list: liveNos,
      }),
    ),
    ...resultFields,
    { k: "certNo", l: "New certificate no.", t: "text", mono: true, when: notS, col: true },
    { k: "qty", l: "Number of securities", t: "number", when: notS, col: true },
    { k: "distFrom", l: "Distinctive no. from", t: "number", mono: true, when: notS },
    { k: "distTo", l: "Distinctive no. to", t: "number", mono: true, when: notS },
    { k: "secType", l: "Type of securities", t: "select", o: ml("security_types"), col: true },
    { ...classField, col: false },
    {
      k: "holder",
      l: "Name of holder",
      t: "text",
      col: true,
      list: (_entry, ctx) => members(ctx, today()).rows.map(({ name }) => name),
    },
    { k: "folio", l: "Folio no.", t: "text", mono: true },
    { k: "boardDate", l: "Board approval / resolution date", t: "date", list: boardDates },
    { k: "reason", l: "Reason / remarks", t: "textarea", wide: true },
  ],
  docs: [
    { k: "surrender", l: "Original certificate(s) surrendered and cancelled" },
    { k: "board", l: "Board approval / resolution" },
    {
      k: "indemnity",
      l: "Indemnity / affidavit",
      when: ({ eventType }) => str(eventType).startsWith("Replacement"),
    },
  ],
  sort: "date",
  describe(entry) {
    const numbers = certResults(entry)
      .map(({ no }) => no)
      .filter(Boolean);
    return joinNonEmpty(entry.eventType, numbers.length ? `cert. ${numbers.join(", ")}` : "", entry.holder);
  },
  checks: certevChecks,
  validate(entry) {
    if (!str(entry.eventType)) return { field: "eventType", message: "Select the event." };
    if (isS(entry) && readLeadingInteger(entry.resultCount) < 2) {
      return { field: "resultCount", message: "Enter the number of resulting certificates (2 or more)." };
    }
    if (isC(entry) && readLeadingInteger(entry.fromCount) < 2) {
      return {
        field: "fromCount",
        message: "Enter the number of original certificates to be consolidated (2 or more).",
      };
    }
  },
  autofill(draft, changedKey, helpers) {
    if (changedKey === "holder") {
      const holder = { name: str(draft.holder), folio: "" };
      fillFolio(draft, "folio", holder.name, findFolio(helpers.ctx, holder, undefined), helpers);
    }
    if (isS(draft)) fillSplit(draft, changedKey, helpers);
    else if (isC(draft)) fillConsolidation(draft, helpers);
    else if (str(draft.eventType)) fillReplacement(draft, helpers);
  },
};
