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

const MOST = 20;
const NUMBERS = Array.from({ length: MOST }, (_, index) => index + 1);
const countOf = (value: unknown) => Math.min(Math.max(readLeadingInteger(value), 0), MOST);

const isS = ({ eventType }: RegisterEntry) => eventType === "Split";
const isC = ({ eventType }: RegisterEntry) => eventType === "Consolidation";
const notS = (entry: RegisterEntry) => !isS(entry);

/** Finds certificates by their number as they stood on the event's date. */
const originalsFor = (ctx: RulesContext, event: RegisterEntry) => (no: unknown) =>
  findOriginal(ctx, "certev", event, no);
/** Nothing follows from a certificate that was used up. */
const isLeft = (original: OriginalCertificate | undefined): original is OriginalCertificate =>
  !!original && !original.isUsedUp;
const sumOf = (quantities: readonly unknown[]) =>
  quantities.reduce<number>((sum, qty) => removeFloatError(sum + num(qty)), 0);

/** What is amiss with each new certificate by itself. */
function resultChecks({ id }: RegisterEntry, results: readonly ResultingCertificate[], ctx: RulesContext) {
  const { out, bad, warn } = counter();
  for (const [index, { no, qty, distFrom, distTo }] of results.entries()) {
    const label = results.length > 1 ? `Resulting certificate ${index + 1}` : "New certificate";
    const isRepeated = results.slice(0, index).some((earlier) => norm(earlier.no) === norm(no));
    if (!no) bad(`${label}: enter the certificate number.`);
    else if (isRepeated || isCertNoUsed(ctx, no, id)) bad(`${label}: certificate no. ${no} is already used.`);
    if (!num(qty)) warn(`${label}: enter the number of securities.`);
    const span = num(distTo) - num(distFrom) + 1;
    if (num(qty) && num(distFrom) && num(distTo) && span !== num(qty)) {
      bad(
        `${label}: distinctive range ${str(distFrom)}–${str(distTo)} covers ${inr(span)} shares, not ${inr(qty)}.`,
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
  const had = sumOf(originals.map(({ qty }) => qty));
  if (readLeadingInteger(entry.resultCount) < 2) warn("A split produces at least two certificates.");
  const total = sumOf(results.map(({ qty }) => qty));
  if (original && total !== had) {
    bad(`The new certificates total ${inr(total)} shares but certificate ${original.no} has ${inr(had)}.`);
  }
  const ranges = results.map(({ distFrom, distTo }) => ({ from: num(distFrom), to: num(distTo) }));
  for (const [index, range] of ranges.entries()) {
    for (const [other, { from, to }] of ranges.entries()) {
      if (other > index && range.from && from && range.from <= to && from <= range.to) {
        bad(`Distinctive numbers of resulting certificates ${index + 1} and ${other + 1} overlap.`);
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
  const tokens = splitList(entry.fromCert);
  const found = tokens.map(originalsFor(ctx, entry));
  const originals = found.filter((original) => original !== undefined);
  const made = sumOf(results.map(({ qty }) => qty));
  const had = sumOf(originals.map(({ qty }) => qty));
  const differs = originals.length > 0 && originals.every(isLeft) && made !== had;

  if (!eventType) warn("Select the event.");
  out.push(...resultChecks(entry, results, ctx));
  for (const [index, token] of tokens.entries()) {
    if (found[index]) continue;
    warn(
      `Original certificate ${token} is not in the register (no allotment or certificate entry has that number).`,
    );
  }
  if (isS(entry)) out.push(...splitChecks(entry, results, originals.filter(isLeft)));
  if (isC(entry)) {
    if (tokens.length < 2) {
      warn(
        "A consolidation combines two or more certificates. Enter the number of originals and each certificate number.",
      );
    }
    if (differs) bad(`The new certificate has ${inr(made)} shares but the originals total ${inr(had)}.`);
  }
  const isReplaced = /^(Replacement|Renewal)/.test(eventType);
  if (isReplaced && differs) {
    warn(`The new certificate has ${inr(made)} shares but the original has ${inr(had)}.`);
  }
  if ((isS(entry) || isReplaced) && !tokens.length) {
    warn("Enter the original certificate's number. Until then it stays valid beside the new one.");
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

/** Takes over what a new certificate has in common with its original. */
function copyFrom(original: OriginalCertificate | undefined, { put }: AutofillHelpers) {
  if (!original) return;
  put("secType", original.sec);
  put("secClass", original.cls);
  put("holder", original.holder);
  put("folio", original.folio);
}

/** Fills in distinctive numbers, or takes back those that were filled in when there are none. */
function fillRange(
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

/** Numbers the new certificates, and divides the original's securities among them. */
function fillSplit(draft: RegisterEntry, changedKey: string, helpers: AutofillHelpers) {
  const { ctx, put, auto } = helpers;
  const found = originalsFor(ctx, draft)(splitList(draft.fromCert)[0]);
  const original = isLeft(found) ? found : undefined;
  copyFrom(original, helpers);
  const results = NUMBERS.slice(0, countOf(draft.resultCount));
  const firstNo = nextCert(ctx, draft.id);
  for (const n of results) put(`rc${n}No`, firstNo + n - 1);

  if (original && results.length && ["*", "eventType", "fromCert", "resultCount"].includes(changedKey)) {
    const each = Math.floor(original.qty / results.length);
    const rest = removeFloatError(original.qty - each * results.length);
    for (const n of results) put(`rc${n}Qty`, n === results.length ? removeFloatError(each + rest) : each);
  }

  let end = 0;
  for (const n of results) {
    const [from, to] = [`rc${n}From`, `rc${n}To`];
    const qty = num(draft[`rc${n}Qty`]);
    const isFree = !str(draft[from]) || auto.has(from);
    const next = n === 1 ? (original?.distFrom ?? 0) : end && end + 1;
    const start = isFree ? next : num(draft[from]);
    const last = start > 0 && qty > 0 ? start + qty - 1 : 0;
    fillRange(helpers, `rc${n}`, [start, last]);
    end = num(draft[to]) || last;
  }
}

function fillConsolidation(draft: RegisterEntry, helpers: AutofillHelpers) {
  const { ctx, put } = helpers;
  const numbers = NUMBERS.slice(0, countOf(draft.fromCount))
    .map((n) => str(draft[`orig${n}`]))
    .filter(Boolean);
  // The register of certificates finds the originals of every event in this one field.
  draft.fromCert = numbers.join(", ");
  put("certNo", nextCert(ctx, draft.id));
  const originals = numbers.map(originalsFor(ctx, draft)).filter(isLeft);
  if (!originals.length) return;
  copyFrom(originals[0], helpers);
  const qty = sumOf(originals.map(({ qty }) => qty));
  put("qty", qty);
  const from = Math.min(...originals.map(({ distFrom }) => distFrom));
  const to = Math.max(...originals.map(({ distTo }) => distTo));
  const isWhole = originals.every(({ distFrom, distTo }) => distFrom && distTo) && to - from + 1 === qty;
  fillRange(helpers, "dist", isWhole ? [from, to] : undefined);
}

/** Fills in the one certificate that takes another's place. */
function fillReplacement(draft: RegisterEntry, helpers: AutofillHelpers) {
  const { ctx, put, auto } = helpers;
  put("certNo", nextCert(ctx, draft.id));
  const [no] = splitList(draft.fromCert);
  const transfer =
    no && draft.eventType === "Issued on transfer"
      ? ctx.all("transfer").find(({ certNo }) => norm(certNo) === norm(no))
      : undefined;
  const original = originalsFor(ctx, draft)(no);
  if (transfer && !original?.isUsedUp) {
    put("holder", tName(transfer));
    put("folio", transfer.folioTo);
    for (const key of ["qty", "distFrom", "distTo", "secType", "secClass"]) put(key, transfer[key]);
  } else if (isLeft(original)) {
    copyFrom(original, helpers);
    if (draft.eventType !== "Other") {
      put("qty", original.qty);
      fillRange(helpers, "dist", [original.distFrom, original.distTo]);
    }
  }
  const [from, qty] = [num(draft.distFrom), num(draft.qty)];
  if (!auto.has("distFrom") && from > 0 && qty > 0) put("distTo", from + qty - 1);
}

const resultFields: RegisterField[] = NUMBERS.flatMap((n) => {
  const when = (entry: RegisterEntry) => isS(entry) && num(entry.resultCount) >= n;
  const label = `Resulting certificate ${n} –`;
  return [
    { k: `rc${n}No`, l: `${label} number`, t: "text", mono: true, when },
    { k: `rc${n}Qty`, l: `${label} number of securities`, t: "number", when },
    { k: `rc${n}From`, l: `${label} distinctive no. from`, t: "number", mono: true, when },
    { k: `rc${n}To`, l: `${label} distinctive no. to`, t: "number", mono: true, when },
  ];
});

/** What happens to share certificates: new ones take the place of others. */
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
    ...NUMBERS.map(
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
