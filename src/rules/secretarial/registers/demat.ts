import { today } from "@/rules/secretarial/common/dates";
import { counter } from "@/rules/secretarial/common/findings";
import { listOptions, ml } from "@/rules/secretarial/common/masterLists";
import type { RegisterDef, RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { joinNonEmpty, norm, str } from "@/rules/secretarial/common/textAndNumbers";
import { dematApplicable, indexDematEntries, isinOf, K_DM, K_ISIN } from "@/rules/secretarial/shares/demat";
import { fillFolio } from "@/rules/secretarial/shares/folios";
import { members, SEC } from "@/rules/secretarial/shares/members";
import { classNames } from "./classes";

// The register has two kinds of entries: the ISIN of a class of securities, and the demat account of a shareholder.

/** Whether the entry is about the ISIN of a class of securities. */
const dmIsin = ({ kind }: RegisterEntry) => kind === K_ISIN;
/** Whether the entry is about a shareholder's demat account. */
const dmHolder = ({ kind }: RegisterEntry) => kind === K_DM;
const dmIsinYes = (entry: RegisterEntry) => dmIsin(entry) && entry.isinObtained === "Yes";

const findClass = (ctx: RulesContext, { secType }: RegisterEntry) =>
  secType ? ctx.all("classes").find(({ name }) => str(name) === secType) : undefined;

/**
 * Whether `secType` contains a class of securities. It contains the type of securities if the company has no classes.
 * If all classes were deleted, entries keep the class that they have.
 */
const isForClass = ({ secType }: RegisterEntry, ctx: RulesContext): boolean =>
  classNames(ctx).length > 0 ||
  (str(secType) !== "" && !listOptions(ctx, "security_types").includes(str(secType)));

/** Returns the type of securities that an ISIN is for, such as "Equity Shares". */
const isinTypeOf = (entry: RegisterEntry, ctx: RulesContext): string =>
  str(entry.isinType) ||
  str(findClass(ctx, entry)?.secType) ||
  (SEC.find((type) => type === str(entry.secType)) ?? "");

const ACCOUNT_NUMBER_PATTERNS = new Map([
  ["NSDL", /^IN\d{14}$/],
  ["CDSL", /^\d{16}$/],
]);
const ACCOUNT_NUMBER_WARNINGS = new Map([
  [
    "NSDL",
    "An NSDL demat account number is 'IN' followed by 14 digits (6-digit DP ID and 8-digit client ID).",
  ],
  ["CDSL", "A CDSL client ID has 16 digits."],
]);

function isinChecks(entry: RegisterEntry, ctx: RulesContext) {
  const { out, bad, warn, info } = counter();
  const { isinsByClass, isinsByNumber } = indexDematEntries(ctx);
  const isOtherEntry = ({ id }: RegisterEntry) => id !== entry.id;
  const isin = isinOf(entry);
  const isinType = str(entry.isinType);
  const secClass = findClass(ctx, entry);
  if (!isinTypeOf(entry, ctx)) {
    info("Select the type of securities.");
  } else if (secClass && isinType && str(secClass.secType) !== isinType) {
    warn(
      `"${str(secClass.name)}" is defined as ${str(secClass.secType)} in the Classes tab, not ${isinType}.`,
    );
  }
  if (str(entry.secType) && isinsByClass.get(entry.secType)?.some(isOtherEntry)) {
    warn(
      `Another ISIN entry already exists for ${str(entry.secType)}. Each class of securities has its own ISIN.`,
    );
  }
  if (dmIsinYes(entry)) {
    if (!isin) warn("Enter the ISIN.");
    else if (!/^IN[A-Z0-9]{9}\d$/.test(isin)) {
      bad(
        "The ISIN must be 12 characters: 'IN', nine letters or digits and a check digit, e.g. INE123A01012.",
      );
    } else if (isinsByNumber.get(isin)?.some(isOtherEntry)) {
      bad("This ISIN is already recorded against another class of securities.");
    }
  } else if (!entry.isinObtained) {
    info("Say whether the ISIN has been obtained.");
  } else if (dematApplicable(ctx)) {
    warn("ISIN is applicable to this company but has not been obtained.");
  }
  return out;
}

function accountChecks(entry: RegisterEntry, ctx: RulesContext) {
  const { out, warn, info } = counter();
  const holder = str(entry.holder);
  const depository = str(entry.depository);
  const account = str(entry.dematNo).replace(/\s/g, "").toUpperCase();
  const accountsOfHolder = indexDematEntries(ctx).accountsByHolder.get(norm(holder));
  if (holder && accountsOfHolder?.some(({ id }) => id !== entry.id)) {
    warn(`A demat account is already recorded for ${holder}.`);
  }
  const pattern = ACCOUNT_NUMBER_PATTERNS.get(depository);
  if (!account) {
    warn("Enter the demat account number / client ID.");
  } else if (
    !(pattern
      ? pattern.test(account)
      : [...ACCOUNT_NUMBER_PATTERNS.values()].some((any) => any.test(account)))
  ) {
    warn(
      ACCOUNT_NUMBER_WARNINGS.get(depository) ??
        "The demat account number should be 'IN' plus 14 digits (NSDL) or 16 digits (CDSL).",
    );
  }
  if (!depository) info("Select the depository.");
  return out;
}

/**
 * Dematerialised securities, which exist only electronically: the ISIN (identification number) of each class of
 * securities, and the accounts in which the shareholders hold them.
 */
export const DEMAT: RegisterDef = {
  key: "demat",
  fields: [
    { k: "kind", l: "Details of", t: "select", o: [K_ISIN, K_DM], col: true },
    {
      k: "isinType",
      l: "Type of securities",
      t: "select",
      o: ml("security_types"),
      when: dmIsin,
      col: true,
    },
    {
      k: "secType",
      l: "Class of securities",
      t: "select",
      o: (_entry, ctx) => classNames(ctx),
      when: (entry, ctx) => dmIsin(entry) && isForClass(entry, ctx),
      col: true,
      hint: "Classes are added in the Classes tab",
      keepHidden: true,
    },
    { k: "isinObtained", l: "Whether ISIN is obtained?", t: "yesno", when: dmIsin },
    {
      k: "isin",
      l: "ISIN",
      t: "text",
      mono: true,
      when: dmIsinYes,
      col: true,
      hint: "12 characters, e.g. INE123A01012",
    },
    { k: "isinDate", l: "ISIN obtained on", t: "date", when: dmIsinYes },
    {
      k: "depository",
      l: "Depository",
      t: "select",
      o: ml("depositories"),
      when: (entry) => dmIsinYes(entry) || dmHolder(entry),
    },
    {
      k: "holder",
      l: "Shareholder",
      t: "select",
      o: (_entry, ctx) =>
        members(ctx, today())
          .rows.filter(({ eq, pref, deb }) => eq || pref || deb)
          .map(({ name }) => name),
      when: dmHolder,
      col: true,
    },
    {
      k: "folio",
      l: "Folio no.",
      t: "text",
      mono: true,
      when: dmHolder,
      hint: "Filled in from the shareholder's folio",
    },
    {
      k: "dematNo",
      l: "Demat account no. / client ID",
      t: "text",
      mono: true,
      when: dmHolder,
      col: true,
      hint: "NSDL: DP ID (IN + 6 digits) followed by the 8-digit client ID. CDSL: the 16-digit client ID.",
    },
    { k: "dematDate", l: "Shares dematerialised on", t: "date", when: dmHolder },
  ],
  docs: [
    { k: "isinDoc", l: "ISIN allotment letter / depository confirmation", when: dmIsinYes },
    { k: "dmProof", l: "Demat account proof (client master list / DIS)", when: dmHolder },
  ],
  sort: "kind",
  describe(entry, ctx) {
    if (!dmIsin(entry)) return joinNonEmpty(entry.holder, entry.dematNo);
    const type = isinTypeOf(entry, ctx);
    const missing = entry.isinObtained === "No" ? "ISIN not obtained" : "";
    return joinNonEmpty(type, entry.secType === type ? "" : entry.secType, str(entry.isin) || missing);
  },
  checks(entry, ctx) {
    const { out, info } = counter();
    if (!dematApplicable(ctx)) {
      info(
        "Dematerialisation is mandatory only for companies other than small companies and OPCs. Entries here are optional for this company.",
      );
    }
    if (dmIsin(entry)) out.push(...isinChecks(entry, ctx));
    if (dmHolder(entry)) out.push(...accountChecks(entry, ctx));
    return out;
  },
  autofill(draft, changedKey, helpers) {
    const { ctx, put } = helpers;
    if (dmIsin(draft) && isForClass(draft, ctx)) {
      if (["secType", "kind", "*"].includes(changedKey)) put("isinType", findClass(ctx, draft)?.secType);
    } else if (dmIsin(draft) && (draft.isinType || changedKey === "isinType")) {
      // Without classes, the other registers find the ISIN by its type of securities in `secType`.
      draft.secType = draft.isinType;
    }
    if (["holder", "kind"].includes(changedKey) && dmHolder(draft) && str(draft.holder)) {
      const { rows } = members(ctx, today());
      const folio = rows.find(({ name }) => norm(name) === norm(draft.holder))?.folio;
      fillFolio(draft, "folio", draft.holder, folio, helpers);
    }
  },
};
