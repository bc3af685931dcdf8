import { useMemo, useState } from "react";
import { financialYearOf } from "@/rules/calendar/financialYear";
import { useBillingOrgOptions } from "@/ui/data/billingOrgs";
import type { SalesFilter } from "@/ui/data/salesAnalytics";
import { Select } from "@/ui/kit/fields/Select";
import { useToday } from "@/ui/kit/useToday";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { FinancialYearSwitcher } from "@/ui/records/FinancialYearSwitcher";

/** What a sales screen shows: this year's, and all organisations', until the user chooses others. */
export function useSalesPart() {
  const [fy, setFy] = useStateWithDefault(financialYearOf(useToday()));
  const [billingOrgId, setBillingOrgId] = useState<string>();
  const part = useMemo((): SalesFilter => ({ fy, billingOrgId }), [fy, billingOrgId]);
  function setPart(chosen: SalesFilter) {
    setFy(chosen.fy);
    setBillingOrgId(chosen.billingOrgId);
  }
  return [part, setPart] as const;
}

interface SalesPartPickerProps {
  part: SalesFilter;
  onChange: (part: SalesFilter) => void;
}

/** Which year's sales are shown, and whose. */
export function SalesPartPicker({ part, onChange }: SalesPartPickerProps) {
  return (
    <div className="ml-auto flex flex-wrap items-center justify-end gap-2">
      <div className="w-55">
        <Select
          aria-label="Billing organization"
          placeholder="All billing organizations"
          options={useBillingOrgOptions()}
          value={part.billingOrgId ?? ""}
          onValueChange={(billingOrgId) => onChange({ ...part, billingOrgId })}
        />
      </div>
      <FinancialYearSwitcher year={part.fy} onChange={(fy) => onChange({ ...part, fy })} />
    </div>
  );
}
