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

const hasTransferType = (type: string) => (entry: RegisterEntry) => entry.transferType === type;
/** Whether the entry is a transmission: the securities of a deceased holder pass to the heirs. */
const isTrm = hasTransferType("Transmission");

/** Whether the transferee is new in the register of members, so that further fields describe them. */
const others = ({ transferee }: RegisterEntry) => transferee === NEW_HOLDER;
const isNewHolderOfType =
  (...types: readonly string[]) =>
  (entry: RegisterEntry) =>
    others(entry) && types.includes(str(entry.transfereeType));

const holdersNow = (ctx: RulesContext) =>
  members(ctx, today())
    .rows.filter(({ total, deb }) => total > 0 || deb > 0)
    .map(({ name }) => name);

/** Includes past holders, so that users can also add an old transfer. The present holders come first. */
const pastAndPresentHolders = (ctx: RulesContext) => [
  ...new Set([...holdersNow(ctx), ...members(ctx).rows.map(({ name }) => name)]),
];

/**
 * Returns the number of shares on the lodged certificate if the transfer is for another number. A certificate can only
 * be transferred as a whole.
 */
function differentCertificateQty(
  { qty }: RegisterEntry,
  lodged: OriginalCertificate | undefined,
): number | undefined {
  const certificateQty = lodged?.isUsedUp ? 0 : (lodged?.qty ?? 0);
  return certificateQty > 0 && num(qty) > 0 && certificateQty !== num(qty) ? certificateQty : undefined;
}

/** Finds the certificate that the transferor handed in (lodged) with the transfer deed. */
const findLodgedCertificate = (ctx: RulesContext, transfer: RegisterEntry) =>
  findOriginal(ctx, "transfer", transfer, transfer.certNo);

/** Checks the description of a transferee who is new in the register of members. */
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
  const classKind = clsOf(entry.secType);
  if (classKind && qty && isDate(date) && (transferor || str(folioFrom))) {
    const secClass = str(entry.secClass);
    const balance = balanceOf(ctx, folioFrom, transferor, classKind, { asOf: date, exceptId: id }, secClass);
    if (balance < qty) {
      const securities = `${str(entry.secType).toLowerCase()}${secClass && ` (${secClass})`}`;
      bad(
        `${transferor || "Transferor"} holds ${inr(balance)} ${securities} on ${fmtD(date)} as per the register of members, less than the ${inr(qty)} being transferred.`,
      );
    }
  }
  missingValuesCheck(TRANSFER, entry, ctx, bad);
  folioCheck(ctx, transferorOf(entry), id, warn);
  folioCheck(ctx, transfereeOf(entry), id, warn);
  rangeCheck(entry, bad);
  if (transferor && norm(transferor) === norm(tName(entry))) bad("Transferor and transferee are the same.");
  before(entry.deedDate, approvalDate, "Board approved the transfer before the deed was executed.");

  const lodged = findLodgedCertificate(ctx, entry);
  if (lodged) {
    usedUpCheck(lodged, date, bad);
    const transferorOnDate = { holder: transferor, folio: folioFrom, date };
    holderCheck([lodged], transferorOnDate, "The transfer names another transferor or folio.", warn);
  } else if (certNo) {
    warn(`Certificate no. ${certNo} is not in the Share Certificates register.`);
  }
  const certificateQty = differentCertificateQty(entry, lodged);
  if (certificateQty) {
    bad(
      `Certificate ${certNo} covers ${inr(certificateQty)} shares but the transfer is for ${inr(qty)}. A certificate can only be transferred in full. First split the certificate in the Share Certificates tab, then transfer the new certificate.`,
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

/** Fills in the details of the lodged certificate. */
function fillFromCertificate(draft: RegisterEntry, { ctx, put, clear, follow }: AutofillHelpers) {
  const lodged = findLodgedCertificate(ctx, draft);
  if (!lodged) return;
  // The numbers that were filled in before belong to other securities of the transferor.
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
  // The securities leave this folio, so it's only filled in if the certificate belongs to the transferor.
  if (norm(draft.transferor) === norm(lodged.holder)) follow("folioFrom", lodged.folio);
  follow("fv", suggestFaceValue(ctx, draft));
}

/** Returns the folio of an existing holder. A folio that they have alone comes before one with joint holders. */
const findHolderFolio = (ctx: RulesContext, holder: FolioHolder, { id }: RegisterEntry) =>
  findFolio(ctx, holder, id) ?? findHolderByName(ctx, holder.name, today())?.folio;

function fillFolioTo(draft: RegisterEntry, changedKey: string, helpers: AutofillHelpers) {
  const { ctx } = helpers;
  const transferee = transfereeOf(draft);
  const knownFolio = others(draft)
    ? findFolio(ctx, transferee, draft.id)
    : findHolderFolio(ctx, transferee, draft);
  // If the user selects a new holder in place of an existing one, the folio must change too. If only the name of the
  // new holder is edited, it stays.
  const newFolio = others(draft) && changedKey === "transferee" ? nextFolio(ctx, draft.id) : undefined;
  fillFolio(draft, "folioTo", transferee.name, knownFolio ?? newFolio, helpers);
}

/** The keys of the fields that determine which securities are transferred. */
const SECURITIES_FIELDS = /^(transferor|folioFrom|secType|secClass|qty|distFrom)$/;

/** Fills in distinctive numbers that the transferor still has, unless those of a lodged certificate are filled in. */
function fillDistinctiveNumbers(draft: RegisterEntry, { ctx, follow }: AutofillHelpers) {
  if (!findLodgedCertificate(ctx, draft)) follow("distFrom", suggestDistFrom(ctx, draft) || "");
  const [from, qty] = [num(draft.distFrom), num(draft.qty)];
  follow("distTo", from > 0 && qty > 0 ? from + qty - 1 : "");
}

/** Transfers of securities from one holder to another, including transmissions to heirs. */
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
    {
      k: "transferor",
      l: "Transferor",
      t: "select",
      o: (_entry, ctx) => pastAndPresentHolders(ctx),
      col: true,
    },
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
      when: isNewHolderOfType("Others"),
      col: true,
    },
    { k: "transfereeCIN", l: "CIN", t: "text", when: isNewHolderOfType("Company"), col: true, ...CIN },
    { k: "transfereeLLPIN", l: "LLPIN", t: "text", when: isNewHolderOfType("LLP"), col: true, ...LLPIN },
    {
      k: "transfereeRegistrationNo",
      l: "Registration number",
      t: "text",
      mono: true,
      when: isNewHolderOfType(...REG_NO_TYPES),
      col: true,
    },
    {
      k: "transfereeJointCount",
      l: "Number of joint holders",
      t: "number",
      when: isNewHolderOfType(JOINT_HOLDER),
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
    { k: "giftDeed", l: "Gift deed", when: hasTransferType("Gift") },
    { k: "bank", l: "Bank statement / FIRC", when: hasTransferType("Sale") },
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
    const certificateQty = differentCertificateQty(entry, findLodgedCertificate(ctx, entry));
    if (certificateQty) {
      return {
        field: "qty",
        message: `Certificate ${certNo} covers ${inr(certificateQty)} shares. Split it first to transfer ${inr(entry.qty)} shares.`,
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
      const lodged = findLodgedCertificate(ctx, draft);
      // A transferor may have several folios, such as a joint one. The certificate belongs to one of them.
      const knownFolio =
        lodged && norm(lodged.holder) === norm(draft.transferor)
          ? lodged.folio
          : findHolderFolio(ctx, transferorOf(draft), draft);
      fillFolio(draft, "folioFrom", draft.transferor, knownFolio, helpers);
    }
    if (changedKey === "transferee" || changedKey === "transfereeName") {
      fillFolioTo(draft, changedKey, helpers);
    }
    secAutofill(draft, changedKey, helpers);
    if (SECURITIES_FIELDS.test(changedKey)) {
      fillDistinctiveNumbers(draft, helpers);
      follow("fv", suggestFaceValue(ctx, draft));
    }
    if (isNew && changedKey === "*" && ctx.company.fdi === "Yes") put("fctrsReq", "Yes");
  },
};
