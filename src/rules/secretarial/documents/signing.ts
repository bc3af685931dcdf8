import type { RulesContext } from "@/rules/secretarial/common/model";
import { str } from "@/rules/secretarial/common/textAndNumbers";
import { type DirectorState, directorsNow } from "@/rules/secretarial/registers/directorsNow";
import { B, type DocBlock, longD, oneLine, P, ph, type Run } from "./blocks";
import type { DraftField, DraftSection, DraftValues } from "./drafts";

/** Whether a designation is that of a Company Secretary, who has a membership number instead of a director's DIN. */
const isCS = (designation: unknown): boolean => /company secretary/i.test(str(designation));

const currentOfficers = (ctx: RulesContext): DirectorState[] =>
  directorsNow(ctx).filter(({ ceased }) => !ceased);

/** The people who can sign documents for the company now: the directors and the Company Secretary. */
export const signersNow = (ctx: RulesContext): DirectorState[] =>
  currentOfficers(ctx).filter(({ designation }) => !["CFO", "CEO"].includes(str(designation)));

export const hasCSNow = (ctx: RulesContext): boolean =>
  currentOfficers(ctx).some(({ designation }) => isCS(designation));

const SIGNER_LABELS = {
  signer: "Person signing",
  signDes: "Designation",
  signDin: "DIN / Membership No.",
  signAddr: "Residential address",
  signDate: "Date of signing",
};
/** The keys of the fields that every signed document requires. */
export const SIGNER_NEED = Object.keys(SIGNER_LABELS);

/** The fields about the person who signs, with their heading. */
export const SIGNER_FIELDS = (noun: "resolution" | "list" | "document"): [DraftSection, ...DraftField[]] => [
  { sec: `Director signing the ${noun}` },
  {
    k: "signer",
    l: `Person signing the ${noun} (a director or the Company Secretary)`,
    t: "select",
    dir: "sign",
    wide: true,
  },
  { k: "signDes", l: "Designation", t: "text" },
  {
    k: "signDin",
    l: "DIN",
    t: "text",
    mono: true,
    lab: ({ signDes }) => (isCS(signDes) ? "Membership No." : "DIN"),
  },
  { k: "signAddr", l: "Residential address", t: "textarea", wide: true },
  { k: "signDate", l: "Date of signing", t: "date" },
];
const [, ...SIGNATURE_FIELDS] = SIGNER_FIELDS("document");
/** The fields about the person who signs a document without a form of its own, such as the cap table. */
export const SIGNATURE_ONLY: readonly DraftField[] = SIGNATURE_FIELDS;

/** Returns the labels of the signature's fields that are empty. */
export const signatureMissing = (values: DraftValues): string[] =>
  Object.entries(SIGNER_LABELS)
    .filter(([key]) => !str(values[key]))
    .map(([, label]) => label);

/** Fills in the details of the person who signs, after the user has selected them. */
export function signAuto(values: DraftValues, changed: string, ctx: RulesContext): void {
  if (changed !== "signer") return;
  const signer = signersNow(ctx).find(({ name }) => str(name) === str(values.signer));
  values.signDes = str(signer?.designation);
  values.signDin = str(signer?.din);
  values.signAddr = str(signer?.address);
}

/** Creates the end of a signed document, with space for the signature. */
export function signBlocks(values: DraftValues, name: string): DocBlock[] {
  const { signer, signDes, signDin, signAddr, signDate } = values;
  const line = (...runs: Run[]) => P(runs, { align: "center" });
  return [
    line(["For and on behalf of "], [name, B]),
    ...Array.from({ length: 3 }, () => line()),
    line(["Name: "], ph(signer, "Name")),
    line(["Designation: "], ph(signDes, "Designation")),
    isCS(signDes)
      ? line(["Membership No.: "], ph(signDin, "membership number"))
      : line(["DIN: "], ph(signDin, "DIN")),
    line(["Address: "], ph(oneLine(signAddr), "address")),
    line(["Date: "], ph(longD(signDate), "date")),
    line(),
  ];
}
