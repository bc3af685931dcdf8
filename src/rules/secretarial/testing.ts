import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import { REGISTERS } from "./catalogue";
import { applyTypedValues, checksFor, createEntryDraft } from "./common/evaluation";
import type { RegisterEntry, RulesContext } from "./common/model";
import { findAll } from "./companyFindings";

/** A company's book for tests. Entries are numbered by register: "allot1", "allot2". */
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

/** What the rules find in steps. */
export function foundIn<T>(steps: Iterator<undefined, T>): T {
  let step = steps.next();
  while (!step.done) step = steps.next();
  return step.value;
}

/** All that is due and amiss in a company. */
export const findingsIn = (ctx: RulesContext, onDate?: string) => foundIn(findAll(ctx, onDate));

/** What is found about an entry, level and message in one text. */
export const findingsOn = (register: SecretarialRegister, entry: RegisterEntry, ctx: RulesContext) =>
  checksFor(REGISTERS[register], entry, ctx).map(({ lv, m }) => `${lv}: ${m}`);

/** The draft after somebody typed these values one after the other, into a new or a saved entry. */
export function typedInto(
  register: SecretarialRegister,
  values: Record<string, string>,
  ctx: RulesContext,
  saved?: RegisterEntry,
): RegisterEntry {
  const def = REGISTERS[register];
  const entry = saved ? { draft: saved, auto: new Set<string>() } : createEntryDraft(def, ctx);
  return applyTypedValues(def, entry, values, ctx).draft;
}
