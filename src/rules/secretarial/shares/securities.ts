import { yes } from "@/rules/secretarial/common/context";
import { isDate } from "@/rules/secretarial/common/dates";
import type {
  AutofillHelpers,
  RegisterCheck,
  RegisterEntry,
  RegisterField,
  RulesContext,
} from "@/rules/secretarial/common/model";
import { norm, str } from "@/rules/secretarial/common/textAndNumbers";
import { classNames } from "@/rules/secretarial/registers/classes";
import { dematApplicable, isinFor } from "./demat";
import { transferDate } from "./holders";

// The fields and checks that the registers of allotments and of transfers have in common.

export const classField: RegisterField = {
  k: "secClass",
  l: "Class of securities",
  t: "text",
  col: true,
  list: (_entry, ctx) => classNames(ctx),
  // An entry keeps its class after the company's last class was deleted. An emptied field (secClass "") stays visible.
  when: ({ secClass }, ctx) => classNames(ctx).length > 0 || secClass !== undefined,
  hint: "As defined in the Classes tab",
};

/** The fields about ISIN and demat account. A "corporate action" credits the securities to the demat account. */
export function dematFields(corporateActionHint: string): RegisterField[] {
  const ifDematApplies = (key?: string, answer?: string) => (entry: RegisterEntry, ctx: RulesContext) =>
    dematApplicable(ctx) && (!key || entry[key] === answer);
  return [
    {
      k: "isinAllot",
      l: "Is the ISIN allotted for this class of securities?",
      t: "yesno",
      when: ifDematApplies(),
      hint: "Required for a company that is not a small company or an OPC. The ISIN itself is recorded in the Demat & ISIN tab.",
    },
    {
      k: "isinReason",
      l: "Reason the ISIN is not allotted",
      t: "textarea",
      wide: true,
      when: ifDematApplies("isinAllot", "No"),
    },
    {
      k: "caEffect",
      l: "Whether corporate action is given effect to?",
      t: "yesno",
      when: ifDematApplies(),
      hint: corporateActionHint,
    },
    {
      k: "caDate",
      l: "Corporate action given effect to on",
      t: "date",
      when: ifDematApplies("caEffect", "Yes"),
    },
    {
      k: "caReason",
      l: "Reason the corporate action is not given effect to",
      t: "textarea",
      wide: true,
      when: ifDematApplies("caEffect", "No"),
    },
  ];
}

/**
 * The fields about the fee for a late report on foreign investment. `requiredKey` is the key of the field that says
 * whether the report is required.
 */
export const lsfFields = (requiredKey: string): RegisterField[] => [
  { k: "lsf", l: "Late submission fee payable?", t: "yesno", when: yes(requiredKey) },
  { k: "lsfAmt", l: "LSF amount (₹)", t: "money", when: yes(requiredKey, "lsf") },
  { k: "lsfDate", l: "LSF paid on", t: "date", when: yes(requiredKey, "lsf") },
];

/** After a change of the type of securities, fills in the class, and after a change of the class, the ISIN question. */
export function secAutofill(
  draft: RegisterEntry,
  changed: string,
  { ctx, put, clear, follow }: AutofillHelpers,
) {
  if (changed === "secClass") {
    // Uses the spelling of the Classes tab, because the class's ISIN is found by its exact name.
    const typedName = norm(draft.secClass);
    draft.secClass = classNames(ctx).find((name) => norm(name) === typedName) ?? draft.secClass;
  }
  const secClass = str(draft.secClass);
  if (changed === "secClass" || changed === "*") {
    follow("isinAllot", secClass && dematApplicable(ctx) && isinFor(ctx, secClass) ? "Yes" : "");
  }
  if ((changed !== "secType" && changed !== "*") || !str(draft.secType)) return;
  const classes = ctx.all("classes");
  const ofType = classes.filter(({ secType }) => secType === draft.secType);
  const isAmong = (classList: readonly RegisterEntry[]) =>
    classList.some(({ name }) => norm(name) === norm(secClass));
  // Removes a class that belongs to another type of securities.
  if (changed === "secType" && secClass && !isAmong(ofType) && isAmong(classes)) {
    clear("secClass");
    clear("isinAllot");
    draft.secClass = "";
  }
  if (ofType.length === 1) put("secClass", str(ofType[0].name));
}

/** Checks the class of securities in an allotment or a transfer, and whether the securities were dematerialised. */
export function secClassDematChecks(
  entry: RegisterEntry,
  ctx: RulesContext,
  kindOfEntry: "allotment" | "transfer",
): RegisterCheck[] {
  const out: RegisterCheck[] = [];
  const add = (lv: RegisterCheck["lv"], m: string) => out.push({ lv, m });
  const { isinAllot, caEffect, caDate } = entry;
  const type = str(entry.secType);
  const secClass = str(entry.secClass);
  const definedClass = secClass && ctx.all("classes").find(({ name }) => norm(name) === norm(secClass));
  if (secClass && !definedClass) {
    add("info", `"${secClass}" is not in the Classes tab. Add it there.`);
  } else if (definedClass && type && str(definedClass.secType) !== type) {
    add(
      "warn",
      `"${str(definedClass.name)}" is defined as ${str(definedClass.secType)} in the Classes tab, but this entry is for ${type}.`,
    );
  } else if (!secClass && type && classNames(ctx).length) {
    add("info", "Select the class of securities.");
  }
  if (!dematApplicable(ctx)) return out;

  if (!isinAllot) {
    add("info", "Say whether the ISIN is allotted for this class of securities.");
  } else if (isinAllot === "No") {
    add(
      "warn",
      "The ISIN is not yet allotted for this class of securities. Obtain it so the securities can be held in dematerialised form.",
    );
    if (!str(entry.isinReason)) add("info", "Give the reason the ISIN is not allotted.");
  } else if (secClass && !isinFor(ctx, secClass)) {
    add("info", `Record the ISIN for "${secClass}" in the Demat & ISIN tab.`);
  }

  if (!caEffect) {
    add(
      "info",
      `Say whether the corporate action (credit in the demat account) is given effect to for this ${kindOfEntry}.`,
    );
  } else if (caEffect === "No") {
    add(
      "warn",
      `The corporate action is not yet given effect to for this ${kindOfEntry}. Securities must be held in dematerialised form.`,
    );
    if (!str(entry.caReason)) add("info", "Give the reason the corporate action is not given effect to.");
  } else {
    if (!isDate(caDate)) add("info", "Enter the date the corporate action was given effect to.");
    const key = secClass || type;
    if (key && !isinFor(ctx, key)) {
      add("warn", `No ISIN is recorded as obtained for ${key} in the Demat & ISIN tab.`);
    }
    const date = kindOfEntry === "transfer" ? transferDate(entry) : entry.allotDate;
    if (isDate(date) && isDate(caDate) && date > caDate) {
      add(
        "warn",
        `The corporate action is dated before the ${kindOfEntry === "transfer" ? "transfer was approved" : "allotment"}.`,
      );
    }
  }
  return out;
}
