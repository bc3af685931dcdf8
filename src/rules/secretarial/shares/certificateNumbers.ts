import { groupBy } from "@/rules/groupBy";
import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import { norm, num, readLeadingInteger, str } from "@/rules/secretarial/common/textAndNumbers";
import { maxInt } from "./holders";

/** A certificate from a certificate event, such as a split. Quantity and distinctive numbers are the entered values. */
export interface ResultingCertificate {
  no: string;
  qty: unknown;
  distFrom: unknown;
  distTo: unknown;
}

/** The new certificates from a certificate event: up to 20 from a split, one from any other event. */
export function certResults(event: RegisterEntry): ResultingCertificate[] {
  if (event.eventType !== "Split" || num(event.resultCount) <= 0) {
    return [{ no: str(event.certNo), qty: event.qty, distFrom: event.distFrom, distTo: event.distTo }];
  }
  return Array.from(
    { length: Math.min(Math.max(readLeadingInteger(event.resultCount), 0), 20) },
    (_, index) => {
      const result = `rc${index + 1}`;
      return {
        no: str(event[`${result}No`]),
        qty: event[`${result}Qty`],
        distFrom: event[`${result}From`],
        distTo: event[`${result}To`],
      };
    },
  );
}

/** All certificate numbers, with the id of the entry that uses them. */
const listUsedNumbers = memoizeByContext((ctx) =>
  [
    ...ctx.all("allot").map(({ certNo, id }) => ({ no: str(certNo), id })),
    ...ctx.all("certev").flatMap((event) => certResults(event).map(({ no }) => ({ no, id: event.id }))),
    ...ctx
      .all("transfer")
      .filter(({ newCertIssued }) => newCertIssued === "Yes")
      .map(({ newCertNo, id }) => ({ no: str(newCertNo), id })),
  ].filter(({ no }) => no),
);
const groupUsedNumbers = memoizeByContext((ctx) => groupBy(listUsedNumbers(ctx), ({ no }) => norm(no)));

/** Whether an entry other than `exceptId` uses a certificate number. */
export const isCertNoUsed = (ctx: RulesContext, no: unknown, exceptId?: string): boolean =>
  groupUsedNumbers(ctx)
    .get(norm(no))
    ?.some(({ id }) => id !== exceptId) ?? false;

/** The next free certificate number. Ignores the numbers of the entry `exceptId`. */
export const nextCert = (ctx: RulesContext, exceptId?: string): number =>
  maxInt(
    listUsedNumbers(ctx)
      .filter(({ id }) => id !== exceptId)
      .map(({ no }) => no),
  ) + 1;

/** The next free distinctive number of a type of securities. Ignores the numbers of the allotment `exceptId`. */
export const nextDist = (ctx: RulesContext, secType: unknown, exceptId?: string): number =>
  maxInt(
    ctx
      .all("allot")
      .filter((allotment) => allotment.secType === secType && allotment.id !== exceptId)
      .map(({ distTo }) => str(distTo).replaceAll(",", "")),
  ) + 1;
