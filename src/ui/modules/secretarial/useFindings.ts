import { useLayoutEffect, useState } from "react";
import { type CompanyCheck, type CompanyDue, findAll, navFlags } from "@/rules/secretarial/book/companyWide";
import type { RulesContext } from "@/rules/secretarial/book/model";

/** What the rules say of a whole book. */
export interface Findings {
  dues: readonly CompanyDue[];
  checks: readonly CompanyCheck[];
  /** The tabs that need attention. */
  flags: ReadonlySet<string>;
}

/** So long may the rules keep the window from anything else, in milliseconds. */
const TURN = 30;

/** The findings about a book, or about its state before while they are worked out anew; none at first. */
export function useFindings(ctx: RulesContext | undefined): Findings | undefined {
  const [findings, setFindings] = useState<Findings>();
  useLayoutEffect(() => {
    if (!ctx) return;
    const steps = findAll(ctx);
    let nextTurn: ReturnType<typeof setTimeout> | undefined;
    function work() {
      const end = performance.now() + TURN;
      while (performance.now() < end) {
        const { done, value } = steps.next();
        if (done) {
          setFindings({ ...value, flags: navFlags(value.dues, value.checks) });
          return;
        }
      }
      nextTurn = setTimeout(work);
    }
    work();
    return () => clearTimeout(nextTurn);
  }, [ctx]);
  return findings;
}
