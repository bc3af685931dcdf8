import { useLayoutEffect, useState } from "react";
import type { RulesContext } from "@/rules/secretarial/common/model";
import {
  type CompanyCheck,
  type CompanyDue,
  collectCompanyFindings,
  navFlags,
} from "@/rules/secretarial/companyFindings";
import { takeTurn } from "./runInSlices";

/** What the rules say of a whole book. */
export interface Findings {
  dues: readonly CompanyDue[];
  checks: readonly CompanyCheck[];
  /** The tabs that need attention. */
  flags: ReadonlySet<string>;
}

/** The findings about a book, or about its state before while they are worked out anew; none at first. */
export function useFindings(ctx: RulesContext | undefined): Findings | undefined {
  const [findings, setFindings] = useState<Findings>();
  useLayoutEffect(() => {
    if (!ctx) return;
    const steps = collectCompanyFindings(ctx);
    let nextTurn: ReturnType<typeof setTimeout> | undefined;
    function work() {
      const end = takeTurn(steps);
      if (end) setFindings({ ...end.found, flags: navFlags(end.found.dues, end.found.checks) });
      else nextTurn = setTimeout(work);
    }
    work();
    return () => clearTimeout(nextTurn);
  }, [ctx]);
  return findings;
}
