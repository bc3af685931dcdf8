import { useLayoutEffect, useState } from "react";
import type { RulesContext } from "@/rules/secretarial/common/model";
import {
  type CompanyCheck,
  type CompanyDue,
  collectCompanyFindings,
  navFlags,
} from "@/rules/secretarial/companyFindings";
import { runSlice } from "./runInSlices";

/** The deadlines and the results of the checks in all registers of a company. */
export interface Findings {
  dues: readonly CompanyDue[];
  checks: readonly CompanyCheck[];
  /** The keys of the tabs that need attention. */
  flags: ReadonlySet<string>;
}

/**
 * Returns the findings about a company's registers, or undefined until they are calculated for the first time. After a
 * change in the registers, it returns the previous findings until the new ones are ready.
 */
export function useFindings(ctx: RulesContext | undefined): Findings | undefined {
  const [findings, setFindings] = useState<Findings>();
  useLayoutEffect(() => {
    if (!ctx) return;
    const calculation = collectCompanyFindings(ctx);
    let timer: ReturnType<typeof setTimeout> | undefined;
    function calculateNextSlice() {
      const finished = runSlice(calculation);
      if (finished)
        setFindings({ ...finished.result, flags: navFlags(finished.result.dues, finished.result.checks) });
      else timer = setTimeout(calculateNextSlice);
    }
    calculateNextSlice();
    return () => clearTimeout(timer);
  }, [ctx]);
  return findings;
}
