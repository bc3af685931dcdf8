import { boardDates, meetingOn, meetings, yes } from "@/rules/secretarial/common/context";
import { fmtD, isDate, today } from "@/rules/secretarial/common/dates";
import { counter } from "@/rules/secretarial/common/findings";
import { ml } from "@/rules/secretarial/common/masterLists";
import type {
  AutofillHelpers,
  RegisterCheck,
  RegisterDef,
  RegisterEntry,
  RulesContext,
} from "@/rules/secretarial/common/model";
import { inr, norm, num, str } from "@/rules/secretarial/common/textAndNumbers";
import { isCertNoUsed, nextCert } from "@/rules/secretarial/shares/certificateNumbers";
import { describeTransfer } from "@/rules/secretarial/shares/certificates";
import { rangeCheck } from "@/rules/secretarial/shares/distinctiveNumbers";
import {
  type FolioHolder,
  fillFolio,
  findFolio,
  folioCheck,
  nextFolio,
  transfereeOf,
  transferorOf,
} from "@/rules/secretarial/shares/folios";
import { tName, transferDate } from "@/rules/secretarial/shares/holders";
import {
  CIN,
  JH_TRANSFER,
  JOINT_HOLDER,
  jointFields,
  LLPIN,
  NEW_HOLDER,
  REG_NO_TYPES,
  validateJoint,
} from "@/rules/secretarial/shares/jointHolders";
import {
  balanceOf,
  clsOf,
  findHolderByName,
  members,
  missingValuesCheck,
  suggestDistFrom,
  suggestFaceValue,
} from "@/rules/secretarial/shares/members";
import {
  findOriginal,
  holderCheck,
  type OriginalCertificate,
  usedUpCheck,
} from "@/rules/secretarial/shares/originalCertificates";
import {
  classField,
  dematFields,
  lsfFields,
  secAutofill,
  secClassDematChecks,
} from "@/rules/secretarial/shares/securities";

const is = (type: string) => (entry: RegisterEntry) => entry.transferType === type;
const isTrm = is("Transmission");

const others = ({ transferee }: RegisterEntry) => transferee === NEW_HOLDER;
const othersOf =
  (...types: readonly string[]) =>
  (entry: RegisterEntry) =>
    others(entry) && types.includes(str(entry.transfereeType));

const holdersNow = (ctx: RulesContext) =>
  members(ctx, today())
    .rows.filter(({ total, deb }) => total > 0 || deb > 0)
    .map(({ name }) => name);

/** Everybody who ever held something: an old sale may have been forgotten. Today's holders come first. */
const holdersEver = (ctx: RulesContext) => [
  ...new Set([...holdersNow(ctx), ...members(ctx).rows.map(({ name }) => name)]),
];

/** A certificate is transferred whole: what it stands for, when the transfer is for more or less. */
function otherQuantity({ qty }: RegisterEntry, lodged: OriginalCertificate | undefined): number | undefined {
  const left = lodged?.isUsedUp ? 0 : (lodged?.qty ?? 0);
  return left > 0 && num(qty) > 0 && left !== num(qty) ? left : undefined;
}

const lodgedWith = (ctx: RulesContext, transfer: RegisterEntry) =>
  findOriginal(ctx, "transfer", transfer, transfer.certNo);

/** What is amiss with the description of a new holder. */
function transfereeChecks(entry: RegisterEntry) {
  const { out, bad } = counter();
  const type = str(entry.transfereeType);
  const cin = str(entry.transfereeCIN);
  const llpin = str(entry.transfereeLLPIN);
  if (!str(entry.transfereeName)) bad("Enter the name of the new transferee.");
  if (!type) bad("Select the type of shareholder for the new transferee.");
  if (type === "Others" && !str(entry.transfereeOther)) {
    bad("Specify the shareholder type under ‘If others, please specify’.");
  }
  if (type === "Company" && cin && !CIN.pattern.test(cin)) {
    bad(
      "Invalid transferee CIN. It must be 21 characters: 1 letter, 5 digits, 2 state letters, 4 year digits, 3 status letters and 6 digits.",
    );
  }
  if (type === "LLP" && llpin && !LLPIN.pattern.test(llpin)) {
    bad("Invalid transferee LLPIN. It must be in the format AAA-1234.");
  }
  if ((type === "Company" || type === "LLP") && !cin && !llpin) {
    bad("Enter the required identification number for the new transferee.");
  }
  if (REG_NO_TYPES.includes(type) && !str(entry.transfereeRegistrationNo)) {
    bad("Enter the registration number for the new transferee.");
  }
  return out;
}

function transferChecks(entry: RegisterEntry, ctx: RulesContext): RegisterCheck[] {
  const { out, bad, warn, info, before } = counter();
  const { id, folioFrom, approvalDate } = entry;
  const qty = num(entry.qty);
  const transferor = str(entry.transferor);
  const certNo = str(entry.certNo);
  if (others(entry)) out.push(...transfereeChecks(entry));

  const date = transferDate(entry);
  const kind = clsOf(entry.secType);
  if (kind && qty && isDate(date) && (transferor || str(folioFrom))) {
    const secClass = str(entry.secClass);
    const balance = balanceOf(ctx, folioFrom, transferor, kind, { asOf: date, exceptId: id }, secClass);
    if (balance < qty) {
      const what = `${str(entry.secType).toLowerCase()}${secClass && ` (${secClass})`}`;
      bad(
        `${transferor || "Transferor"} holds ${inr(balance)} ${what} on ${fmtD(date)} as per the register of members, less than the ${inr(qty)} being transferred.`,
      );
    }
  }
  missingValuesCheck(TRANSFER, entry, ctx, bad);
  folioCheck(ctx, transferorOf(entry), id, warn);
  folioCheck(ctx, transfereeOf(entry), id, warn);
  rangeCheck(entry, bad);
  if (transferor && norm(transferor) === norm(tName(entry))) bad("Transferor and transferee are the same.");
  before(entry.deedDate, approvalDate, "Board approved the transfer before the deed was executed.");

  const lodged = lodgedWith(ctx, entry);
  if (lodged) {
    usedUpCheck(lodged, date, bad);
    const giver = { holder: transferor, folio: folioFrom, date };
    holderCheck([lodged], giver, "The transfer names another transferor or folio.", warn);
  } else if (certNo) {
    warn(`Certificate no. ${certNo} is not in the Share Certificates register.`);
  }
  const left = otherQuantity(entry, lodged);
  if (left) {
    bad(
      `Certificate ${certNo} covers ${inr(left)} shares but the transfer is for ${inr(qty)}. A certificate can only be transferred in full. First split the certificate in the Share Certificates tab, then transfer the new certificate.`,
    );
  }
  if (entry.newCertIssued === "Yes" && isCertNoUsed(ctx, entry.newCertNo, id)) {
    bad(`Certificate no. ${str(entry.newCertNo)} is already used.`);
  }
  if (isDate(approvalDate) && meetings(ctx).length && !meetingOn(ctx, approvalDate, ["Board Meeting"])) {
    info(`No board meeting recorded on ${fmtD(approvalDate)} in the Meetings register.`);
  }
  return [...out, ...secClassDematChecks(entry, ctx, "transfer")];
}

/** What the lodged certificate says about the transfer. */
function fillFromCertificate(draft: RegisterEntry, { ctx, put, clear, follow }: AutofillHelpers) {
  const lodged = lodgedWith(ctx, draft);
  if (!lodged) return;
  // Those of the transferor's other securities.
  clear("distFrom");
  clear("distTo");
  if (lodged.isUsedUp) return;
  const { qty, distFrom, distTo, sec, cls } = lodged;
  put("qty", qty);
  if (distFrom && distTo) {
    put("distFrom", distFrom);
    put("distTo", distTo);
  }
  put("secType", sec);
  put("secClass", cls);
  put("transferor", lodged.holder);
  // The securities leave this folio: it is never another holder's than the transferor's.
  if (norm(draft.transferor) === norm(lodged.holder)) follow("folioFrom", lodged.folio);
  follow("fv", suggestFaceValue(ctx, draft));
}

/** The folio of a holder on the register: his own before one that he holds jointly. */
const folioOf = (ctx: RulesContext, holder: FolioHolder, { id }: RegisterEntry) =>
  findFolio(ctx, holder, id) ?? findHolderByName(ctx, holder.name, today())?.folio;

function fillFolioTo(draft: RegisterEntry, changedKey: string, helpers: AutofillHelpers) {
  const { ctx } = helpers;
  const buyer = transfereeOf(draft);
  const known = others(draft) ? findFolio(ctx, buyer, draft.id) : folioOf(ctx, buyer, draft);
  // Where somebody new takes the place of a holder, his folio isn't the one to keep.
  const next = others(draft) && changedKey === "transferee" ? nextFolio(ctx, draft.id) : undefined;
  fillFolio(draft, "folioTo", buyer.name, known ?? next, helpers);
}

/** The fields that tell which securities he gives. */
const WHICH = /^(transferor|folioFrom|secType|secClass|qty|distFrom)$/;

/** Numbers the securities by what the transferor still has, unless a lodged certificate has its own numbers. */
function fillRange(draft: RegisterEntry, { ctx, follow }: AutofillHelpers) {
  if (!lodgedWith(ctx, draft)) follow("distFrom", suggestDistFrom(ctx, draft) || "");
  const [from, qty] = [num(draft.distFrom), num(draft.qty)];
  follow("distTo", from > 0 && qty > 0 ? from + qty - 1 : "");
}

/** Transfers and transmissions of securities from one holder to another. */
export const TRANSFER: RegisterDef = {
  key: "transfer",
  fields: [
    { k: "transferType", l: "Type of transfer", t: "select", o: ml("transfer_types"), col: true },
    {
      k: "secType",
      l: "Type of securities",
      t: "select",
      o: ml("security_types", (types) => [...new Set([...types, "Convertible Note"])]),
    },
    classField,
    { k: "deedDate", l: "Transfer deed (SH-4) executed on", t: "date", col: true },
    { k: "considDate", l: "Consideration transferred on", t: "date" },
    { k: "transferor", l: "Transferor", t: "select", o: (_entry, ctx) => holdersEver(ctx), col: true },
    { k: "folioFrom", l: "Transferor folio", t: "text", mono: true },
    {
      k: "transferee",
      l: "Transferee",
      t: "select",
      o: (_entry, ctx) => [...new Set(holdersNow(ctx)).add(NEW_HOLDER)],
      col: true,
    },
    {
      k: "transfereeName",
      l: "Name of transferee",
      t: "text",
      when: others,
      col: true,
      hint: "Full name of the new transferee (for joint holders, the first / primary holder)",
    },
    {
      k: "transfereeType",
      l: "Type of shareholder",
      t: "select",
      o: ml("shareholder_types"),
      when: others,
      col: true,
    },
    {
      k: "transfereeOther",
      l: "If others, please specify",
      t: "text",
      when: othersOf("Others"),
      col: true,
    },
    { k: "transfereeCIN", l: "CIN", t: "text", when: othersOf("Company"), col: true, ...CIN },
    { k: "transfereeLLPIN", l: "LLPIN", t: "text", when: othersOf("LLP"), col: true, ...LLPIN },
    {
      k: "transfereeRegistrationNo",
      l: "Registration number",
      t: "text",
      mono: true,
      when: othersOf(...REG_NO_TYPES),
      col: true,
    },
    {
      k: "transfereeJointCount",
      l: "Number of joint holders",
      t: "number",
      when: othersOf(JOINT_HOLDER),
      col: true,
      hint: "Enter the number of joint holders",
    },
    ...jointFields(JH_TRANSFER),
    {
      k: "folioTo",
      l: "Transferee folio",
      t: "text",
      mono: true,
      section: "Securities transferred",
      hint: "Automatically populated for an existing shareholder; next folio for a new transferee",
    },
    {
      k: "certNo",
      l: "Certificate no. of shares transferred",
      t: "text",
      mono: true,
      hint: "Number of the share certificate lodged with the transfer deed. It links this transfer to the Share Certificates tab",
    },
    {
      k: "newCertIssued",
      l: "Whether new certificate is issued upon share transfer?",
      t: "yesno",
      when: ({ certNo }) => str(certNo) !== "",
      hint: "No: the original certificate is endorsed in the name of the transferee. Yes: the original is cancelled and new certificate(s) are recorded in the Share Certificates tab",
    },
    {
      k: "newCertNo",
      l: "New certificate no. (to transferee)",
      t: "text",
      mono: true,
      when: ({ certNo, newCertIssued }) => str(certNo) !== "" && newCertIssued === "Yes",
    },
    { k: "qty", l: "Number of securities", t: "number", col: true },
    { k: "distFrom", l: "Distinctive no. from", t: "number", mono: true },
    { k: "distTo", l: "Distinctive no. to", t: "number", mono: true },
    { k: "fv", l: "Face value per security (₹)", t: "money" },
    { k: "consid", l: "Consideration per security (₹)", t: "money" },
    { k: "approvalDate", l: "Board approval of transfer", t: "date", list: boardDates },
    ...dematFields(
      "Transfer of the securities between the demat accounts of the transferor and transferee through the depository",
    ),
    { k: "fctrsReq", l: "FC-TRS required?", t: "yesno" },
    { k: "fctrsDate", l: "FC-TRS filed on", t: "date", when: yes("fctrsReq") },
    ...lsfFields("fctrsReq"),
  ],
  docs: [
    {
      k: "deed",
      l: "Share transfer deed (SH-4) and original share certificates",
      when: (entry) => !isTrm(entry),
    },
    {
      k: "tmApp",
      l: "Transmission request / application with original share certificates",
      when: isTrm,
    },
    { k: "tmDeath", l: "Death certificate of the deceased holder", when: isTrm },
    { k: "tmTree", l: "Family tree / legal heir certificate", when: isTrm },
    {
      k: "tmSucc",
      l: "Succession certificate / probate / will / letters of administration",
      when: isTrm,
    },
    { k: "tmNoc", l: "NOC / consent or relinquishment from other legal heirs", when: isTrm },
    { k: "tmIndem", l: "Indemnity bond / affidavit", when: isTrm },
    { k: "tmKyc", l: "KYC and PAN of the transmittee(s)", when: isTrm },
    { k: "giftDeed", l: "Gift deed", when: is("Gift") },
    { k: "bank", l: "Bank statement / FIRC", when: is("Sale") },
    { k: "board", l: "Board resolution and endorsed share certificates" },
    { k: "fctrs", l: "FC-TRS approval mail", when: yes("fctrsReq") },
    { k: "lsf", l: "LSF bank statement", when: yes("fctrsReq", "lsf") },
  ],
  due: [{ f: "FC-TRS", from: "considDate", days: 60, done: "fctrsDate", when: yes("fctrsReq") }],
  sort: "deedDate",
  checks: transferChecks,
  describe: describeTransfer,
  validate(entry, ctx) {
    const { newCertIssued, newCertNo, transfereeName } = entry;
    const certNo = str(entry.certNo);
    if (certNo && !newCertIssued) {
      return {
        field: "newCertIssued",
        message: "Select whether a new certificate is issued upon the share transfer.",
      };
    }
    if (certNo && newCertIssued === "Yes" && !str(newCertNo)) {
      return { field: "newCertNo", message: "Enter the new certificate number." };
    }
    const left = otherQuantity(entry, lodgedWith(ctx, entry));
    if (left) {
      return {
        field: "qty",
        message: `Certificate ${certNo} covers ${inr(left)} shares. Split it first to transfer ${inr(entry.qty)} shares.`,
      };
    }
    if (others(entry) && !str(transfereeName)) {
      return { field: "transfereeName", message: "Enter the name of the new transferee." };
    }
    return validateJoint(JH_TRANSFER, entry);
  },
  autofill(draft, changedKey, helpers) {
    const { ctx, isNew, put, clear, follow } = helpers;
    const certNo = str(draft.certNo);
    if (
      ["newCertIssued", "qty", "certNo", "*"].includes(changedKey) &&
      draft.newCertIssued === "Yes" &&
      certNo
    ) {
      put("newCertNo", nextCert(ctx, draft.id));
    }
    if (changedKey === "certNo") fillFromCertificate(draft, helpers);
    if (changedKey === "transferor") {
      clear("folioFrom");
      const lodged = lodgedWith(ctx, draft);
      // A transferor may have several folios, such as a joint one. The certificate belongs to one of them.
      const known =
        lodged && norm(lodged.holder) === norm(draft.transferor)
          ? lodged.folio
          : folioOf(ctx, transferorOf(draft), draft);
      fillFolio(draft, "folioFrom", draft.transferor, known, helpers);
    }
    if (changedKey === "transferee" || changedKey === "transfereeName") {
      fillFolioTo(draft, changedKey, helpers);
    }
    secAutofill(draft, changedKey, helpers);
    if (WHICH.test(changedKey)) {
      fillRange(draft, helpers);
      follow("fv", suggestFaceValue(ctx, draft));
    }
    if (isNew && changedKey === "*" && ctx.company.fdi === "Yes") put("fctrsReq", "Yes");
  },
};
