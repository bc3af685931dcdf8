import { CIN_PATTERN } from "@/contract/constants/secretarialCompanies";
import { ml } from "@/rules/secretarial/common/masterLists";
import type { EntryProblem, RegisterEntry, RegisterField } from "@/rules/secretarial/common/model";
import { num, readLeadingInteger, str } from "@/rules/secretarial/common/textAndNumbers";

// Identity numbers are stored as typed, so small letters are valid.
const PAN_RE = /^[A-Z]{5}[0-9]{4}[A-Z]$/i;
const LLPIN_RE = /^[A-Z]{3}-[0-9]{4}$/i;
const CIN_RE = new RegExp(CIN_PATTERN, "i");

type IdentityField = Pick<RegisterField, "mono" | "max" | "pattern" | "title">;
/** The Permanent Account Number of a taxpayer, such as "ABCDE1234F". */
export const PAN = {
  mono: true,
  max: 10,
  pattern: PAN_RE,
  title: "Enter a valid PAN",
} satisfies IdentityField;
/** The Corporate Identification Number of a company. */
export const CIN = {
  mono: true,
  max: 21,
  pattern: CIN_RE,
  title: "Enter a valid 21-character CIN",
} satisfies IdentityField;
/** The identification number of a Limited Liability Partnership. */
export const LLPIN = {
  mono: true,
  max: 8,
  pattern: LLPIN_RE,
  title: "Enter a valid LLPIN in the format AAA-1234",
} satisfies IdentityField;

/** The types of shareholders that are identified by a registration number. */
export const REG_NO_TYPES: readonly string[] = ["Trust", "Partnership Firm", "HUF"];

/** The type of a shareholder who holds securities together with others. */
export const JOINT_HOLDER = "Joint Holder";
const MAX_JOINT_HOLDERS = 20;

/** The option for a transferee who isn't in the register of members yet. Further fields then describe the person. */
export const NEW_HOLDER = "Others";

/** How a register stores its joint holders: as numbered groups of fields, such as "joint3Name" and "joint3PAN". */
export interface JointHolderDef {
  /** The prefix of the fields' keys. */
  p: string;
  /** The key of the field with the number of joint holders. */
  count: string;
  /** Whether the entry has joint holders. */
  on: (entry: RegisterEntry) => boolean;
  label: (holder: number) => string;
}

export const JH_ALLOT: JointHolderDef = {
  p: "joint",
  count: "jointHolderCount",
  on: ({ shareholderType }) => shareholderType === JOINT_HOLDER,
  label: (holder) => `Joint holder ${holder}`,
};
export const JH_TRANSFER: JointHolderDef = {
  p: "tjoint",
  count: "transfereeJointCount",
  on: ({ transferee, transfereeType }) => transferee === NEW_HOLDER && transfereeType === JOINT_HOLDER,
  label: (holder) => `Transferee joint holder ${holder}`,
};

const HOLDER_NUMBERS = Array.from({ length: MAX_JOINT_HOLDERS }, (_, index) => index + 1);

export const jointNames = ({ p, count }: JointHolderDef, entry: RegisterEntry): string[] =>
  HOLDER_NUMBERS.slice(0, Math.max(readLeadingInteger(entry[count]), 0))
    .map((holder) => str(entry[`${p}${holder}Name`]))
    .filter(Boolean);

export const jointFields = ({ p, count, on, label }: JointHolderDef): RegisterField[] =>
  HOLDER_NUMBERS.flatMap((holder) => {
    const isShown = (entry: RegisterEntry) => on(entry) && num(entry[count]) >= holder;
    const hasType =
      (...types: readonly string[]) =>
      (entry: RegisterEntry) =>
        isShown(entry) && types.includes(str(entry[`${p}${holder}Type`]));
    const field = (key: string, name: string, properties: Partial<RegisterField>): RegisterField => ({
      k: `${p}${holder}${key}`,
      l: `${label(holder)}${name}`,
      t: "text",
      col: true,
      ...properties,
    });
    return [
      field("Name", " name", {
        when: isShown,
        section: holder === 1 ? "Joint holder details" : undefined,
      }),
      field("Type", " type of shareholder", {
        t: "select",
        o: ml("shareholder_types", (types) => types.filter((type) => type !== JOINT_HOLDER)),
        when: isShown,
      }),
      field("PAN", " PAN", { ...PAN, when: hasType("Individual") }),
      field("CIN", " CIN", { ...CIN, when: hasType("Company") }),
      field("LLPIN", " LLPIN", { ...LLPIN, when: hasType("LLP") }),
      field("RegistrationNo", " registration number", { when: hasType(...REG_NO_TYPES) }),
      field("Other", " – If others, please specify", { when: hasType("Others") }),
    ];
  });

/** Returns the first problem of a joint holder: the end of the field's key, such as "PAN", and the message. */
function findJointHolderProblem(
  shareholderType: string,
  readText: (key: string) => string,
): [key: string, message: string] | undefined {
  if (!shareholderType) return ["Type", "Select the type of shareholder"];
  if (shareholderType === "Individual" && !PAN_RE.test(readText("PAN"))) return ["PAN", "Enter a valid PAN"];
  if (shareholderType === "Company" && !CIN_RE.test(readText("CIN"))) return ["CIN", "Enter a valid CIN"];
  if (shareholderType === "LLP" && !LLPIN_RE.test(readText("LLPIN"))) return ["LLPIN", "Enter a valid LLPIN"];
  if (REG_NO_TYPES.includes(shareholderType) && !readText("RegistrationNo")) {
    return ["RegistrationNo", "Enter the registration number"];
  }
  if (shareholderType === "Others" && !readText("Other")) return ["Other", "Specify the shareholder type"];
}

export function validateJoint(
  { p, count, on }: JointHolderDef,
  entry: RegisterEntry,
): EntryProblem | undefined {
  if (!on(entry)) return;
  const holders = readLeadingInteger(entry[count]);
  if (holders < 1) return { field: count, message: "Enter the number of joint holders." };
  if (holders > MAX_JOINT_HOLDERS)
    return { field: count, message: `Up to ${MAX_JOINT_HOLDERS} joint holders can be recorded.` };
  for (const holder of HOLDER_NUMBERS.slice(0, holders)) {
    const readText = (key: string) => str(entry[`${p}${holder}${key}`]);
    const problem = findJointHolderProblem(readText("Type"), readText);
    if (problem) {
      return { field: `${p}${holder}${problem[0]}`, message: `${problem[1]} for joint holder ${holder}.` };
    }
  }
}
