import { CIN_PATTERN } from "@/contract/constants/secretarialCompanies";
import { ml } from "@/rules/secretarial/common/masterLists";
import type { EntryProblem, RegisterEntry, RegisterField } from "@/rules/secretarial/common/model";
import { num, readLeadingInteger, str } from "@/rules/secretarial/common/textAndNumbers";

/** Numbers are kept as they were typed, so small letters are as good as capitals. */
const PAN_RE = /^[A-Z]{5}[0-9]{4}[A-Z]$/i;
const LLPIN_RE = /^[A-Z]{3}-[0-9]{4}$/i;
const CIN_RE = new RegExp(CIN_PATTERN, "i");

type Identity = Pick<RegisterField, "mono" | "max" | "pattern" | "title">;
export const PAN = { mono: true, max: 10, pattern: PAN_RE, title: "Enter a valid PAN" } satisfies Identity;
export const CIN = {
  mono: true,
  max: 21,
  pattern: CIN_RE,
  title: "Enter a valid 21-character CIN",
} satisfies Identity;
export const LLPIN = {
  mono: true,
  max: 8,
  pattern: LLPIN_RE,
  title: "Enter a valid LLPIN in the format AAA-1234",
} satisfies Identity;

/** Shareholders with a registration number. */
export const REG_NO_TYPES: readonly string[] = ["Trust", "Partnership Firm", "HUF"];

export const JOINT_HOLDER = "Joint Holder";
const MOST = 20;

/** The transferee who isn't on the register yet: fields of his own describe him. */
export const NEW_HOLDER = "Others";

/** The joint holders of one register: numbered groups of fields, such as "joint3PAN". */
export interface JointHolderDef {
  /** What the keys begin with. */
  p: string;
  /** The field with their number. */
  count: string;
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

const NUMBERS = Array.from({ length: MOST }, (_, index) => index + 1);

export const jointNames = ({ p, count }: JointHolderDef, entry: RegisterEntry): string[] =>
  NUMBERS.slice(0, Math.max(readLeadingInteger(entry[count]), 0))
    .map((holder) => str(entry[`${p}${holder}Name`]))
    .filter(Boolean);

export const jointFields = ({ p, count, on, label }: JointHolderDef): RegisterField[] =>
  NUMBERS.flatMap((holder) => {
    const isShown = (entry: RegisterEntry) => on(entry) && num(entry[count]) >= holder;
    const isOf =
      (...types: readonly string[]) =>
      (entry: RegisterEntry) =>
        isShown(entry) && types.includes(str(entry[`${p}${holder}Type`]));
    const field = (key: string, name: string, more: Partial<RegisterField>): RegisterField => ({
      k: `${p}${holder}${key}`,
      l: `${label(holder)}${name}`,
      t: "text",
      col: true,
      ...more,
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
      field("PAN", " PAN", { ...PAN, when: isOf("Individual") }),
      field("CIN", " CIN", { ...CIN, when: isOf("Company") }),
      field("LLPIN", " LLPIN", { ...LLPIN, when: isOf("LLP") }),
      field("RegistrationNo", " registration number", { when: isOf(...REG_NO_TYPES) }),
      field("Other", " – If others, please specify", { when: isOf("Others") }),
    ];
  });

/** What keeps one holder from being saved: the end of a field's key, and the message. */
function problemOf(
  type: string,
  textOf: (key: string) => string,
): [key: string, message: string] | undefined {
  if (!type) return ["Type", "Select the type of shareholder"];
  if (type === "Individual" && !PAN_RE.test(textOf("PAN"))) return ["PAN", "Enter a valid PAN"];
  if (type === "Company" && !CIN_RE.test(textOf("CIN"))) return ["CIN", "Enter a valid CIN"];
  if (type === "LLP" && !LLPIN_RE.test(textOf("LLPIN"))) return ["LLPIN", "Enter a valid LLPIN"];
  if (REG_NO_TYPES.includes(type) && !textOf("RegistrationNo")) {
    return ["RegistrationNo", "Enter the registration number"];
  }
  if (type === "Others" && !textOf("Other")) return ["Other", "Specify the shareholder type"];
}

export function validateJoint(
  { p, count, on }: JointHolderDef,
  entry: RegisterEntry,
): EntryProblem | undefined {
  if (!on(entry)) return;
  const holders = readLeadingInteger(entry[count]);
  if (holders < 1) return { field: count, message: "Enter the number of joint holders." };
  if (holders > MOST) return { field: count, message: `Up to ${MOST} joint holders can be recorded.` };
  for (const holder of NUMBERS.slice(0, holders)) {
    const textOf = (key: string) => str(entry[`${p}${holder}${key}`]);
    const problem = problemOf(textOf("Type"), textOf);
    if (problem) {
      return { field: `${p}${holder}${problem[0]}`, message: `${problem[1]} for joint holder ${holder}.` };
    }
  }
}
