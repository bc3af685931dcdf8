import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import { REGISTERS } from "./catalogue";
import { applyTypedValues, checksFor, createEntryDraft } from "./common/evaluation";
import type { RegisterEntry, RulesContext } from "./common/model";
import { collectCompanyFindings } from "./companyFindings";

/** Creates a company's data for tests. The ids of entries are "allot1", "allot2", and so on, unless they have one. */
export function createRulesContext(
  registers: Partial<Record<SecretarialRegister, RegisterEntry[]>>,
  company: Record<string, unknown> = {},
): RulesContext {
  const entries = new Map(
    Object.entries(registers).map(([register, list]) => [
      register,
      list.map((entry, index) => ({ id: `${register}${index + 1}`, ...entry })),
    ]),
  );
  return {
    company: { kind: "Private Limited", small: "Yes", ...company },
    all: (register) => entries.get(register) ?? [],
    filesFor: () => ({}),
  };
}

/** Returns the result of rules that run in steps. */
export function runToCompletion<T>(steps: Iterator<undefined, T>): T {
  let step = steps.next();
  while (!step.done) step = steps.next();
  return step.value;
}

export const companyFindings = (ctx: RulesContext, onDate?: string) =>
  runToCompletion(collectCompanyFindings(ctx, onDate));

/** Returns the findings of an entry's checks as texts, such as "warn: Enter the ISIN.". */
export const entryFindings = (register: SecretarialRegister, entry: RegisterEntry, ctx: RulesContext) =>
  checksFor(REGISTERS[register], entry, ctx).map(({ lv, m }) => `${lv}: ${m}`);

/** Returns the draft of a new or saved entry after a user has typed these values, one after the other. */
export function draftAfterTyping(
  register: SecretarialRegister,
  values: Record<string, string>,
  ctx: RulesContext,
  saved?: RegisterEntry,
): RegisterEntry {
  const def = REGISTERS[register];
  const entry = saved ? { draft: saved, auto: new Set<string>() } : createEntryDraft(def, ctx);
  return applyTypedValues(def, entry, values, ctx).draft;
}
