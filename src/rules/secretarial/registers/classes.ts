import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import { ml } from "@/rules/secretarial/common/masterLists";
import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterDef, RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { joinNonEmpty, norm, str } from "@/rules/secretarial/common/textAndNumbers";

export const classNames = memoizeByContext((ctx): readonly string[] =>
  ctx
    .all("classes")
    .map(({ name }) => str(name))
    .filter(Boolean),
);

/** The keys of the fields that contain the name of a class, by register. */
const CLASS_FIELDS: Partial<Record<SecretarialRegister, RegExp>> = {
  allot: /^secClass$/,
  transfer: /^secClass$/,
  certev: /^secClass$/,
  demat: /^secType$/,
  moa: /^ac\d+Class$/,
};

/** Returns an entry's values with the new name of a class. Returns undefined if the entry doesn't contain the class. */
export function renameClass(
  register: SecretarialRegister,
  values: RegisterEntry,
  oldName: unknown,
  newName: string,
): RegisterEntry | undefined {
  const keys = Object.keys(values).filter(
    (key) => CLASS_FIELDS[register]?.test(key) && norm(values[key]) === norm(oldName),
  );
  return keys.length ? { ...values, ...Object.fromEntries(keys.map((key) => [key, newName])) } : undefined;
}

/** Updates the values of an unsaved entry after another user has renamed classes. */
export function updateClassNames(
  register: SecretarialRegister,
  values: RegisterEntry,
  { before, after }: Readonly<Record<"before" | "after", RulesContext>>,
): RegisterEntry {
  const currentNames = new Map(after.all("classes").map(({ id, name }) => [id, str(name)]));
  return before.all("classes").reduce((draft, { id, name }) => {
    const newName = currentNames.get(id);
    const isRenamed = newName && str(name) && newName !== str(name);
    return (isRenamed && renameClass(register, draft, name, newName)) || draft;
  }, values);
}

/** The classes of securities that a company has created, such as "Equity Shares – Class A". */
export const CLASSES: RegisterDef = {
  key: "classes",
  fields: [
    {
      k: "name",
      l: "Name of class",
      t: "text",
      col: true,
      hint: "e.g. Equity Shares – Class A, 8% Compulsorily Convertible Preference Shares, NCD Series 1",
    },
    { k: "secType", l: "Type of securities", t: "select", o: ml("security_types"), col: true },
    { k: "fv", l: "Face value per security (₹)", t: "money", col: true },
    {
      k: "voting",
      l: "Carries voting rights?",
      t: "yesno",
      when: ({ secType }) => secType !== "Debentures",
    },
    {
      k: "terms",
      l: "Rights and terms",
      t: "textarea",
      wide: true,
      hint: "Voting, dividend, conversion, redemption, interest and similar terms",
    },
  ],
  docs: [{ k: "terms", l: "Resolution / terms of issue creating the class", opt: true }],
  sort: "secType",
  describe: ({ name, secType }) => joinNonEmpty(name, secType),
  validate({ id, name }, ctx) {
    if (!str(name)) return { field: "name", message: "Enter the name of the class." };
    if (ctx.all("classes").some((other) => other.id !== id && norm(other.name) === norm(name))) {
      return { field: "name", message: `A class named "${str(name)}" already exists.` };
    }
  },
};
