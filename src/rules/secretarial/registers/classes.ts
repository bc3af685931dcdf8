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

/** The fields in which a register's entries name a class of securities. */
const NAMING: Partial<Record<SecretarialRegister, RegExp>> = {
  allot: /^secClass$/,
  transfer: /^secClass$/,
  certev: /^secClass$/,
  demat: /^secType$/,
  moa: /^ac\d+Class$/,
};

/** An entry's values once a class is called something else; nothing when it doesn't name that class. */
export function withClassRenamed(
  register: SecretarialRegister,
  values: RegisterEntry,
  from: unknown,
  to: string,
): RegisterEntry | undefined {
  const keys = Object.keys(values).filter(
    (key) => NAMING[register]?.test(key) && norm(values[key]) === norm(from),
  );
  return keys.length ? { ...values, ...Object.fromEntries(keys.map((key) => [key, to])) } : undefined;
}

/** The values of a new entry once somebody has renamed classes in the book under it. */
export function withClassesRenamed(
  register: SecretarialRegister,
  values: RegisterEntry,
  { before, now }: Readonly<Record<"before" | "now", RulesContext>>,
): RegisterEntry {
  const names = new Map(now.all("classes").map(({ id, name }) => [id, str(name)]));
  return before.all("classes").reduce((draft, { id, name }) => {
    const to = names.get(id);
    const isRenamed = to && str(name) && to !== str(name);
    return (isRenamed && withClassRenamed(register, draft, name, to)) || draft;
  }, values);
}

/** The classes of securities that a company has created. */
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
