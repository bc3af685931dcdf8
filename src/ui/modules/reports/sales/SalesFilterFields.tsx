import { useMemo, useState } from "react";
import { financialYearOf } from "@/rules/calendar/financialYear";
import { useBillingOrgOptions } from "@/ui/data/billingOrgs";
import type { SalesFilter } from "@/ui/data/salesAnalytics";
import { Select } from "@/ui/kit/fields/Select";
import { useToday } from "@/ui/kit/useToday";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { FinancialYearSwitcher } from "@/ui/records/FinancialYearSwitcher";

/** The filter of a sales report. It starts with the current financial year and all billing organisations. */
export function useSalesFilter() {
  const [fy, setFy] = useStateWithDefault(financialYearOf(useToday()));
  const [billingOrgId, setBillingOrgId] = useState<string>();
  const salesFilter = useMemo((): SalesFilter => ({ fy, billingOrgId }), [fy, billingOrgId]);
  function setSalesFilter(newFilter: SalesFilter) {
    setFy(newFilter.fy);
    setBillingOrgId(newFilter.billingOrgId);
  }
  return [salesFilter, setSalesFilter] as const;
}

interface SalesFilterFieldsProps {
  salesFilter: SalesFilter;
  onChange: (part: SalesFilter) => void;
}

/** The fields for the billing organisation and the financial year. */
export function SalesFilterFields({ salesFilter, onChange }: SalesFilterFieldsProps) {
  return (
    <div className="ml-auto flex flex-wrap items-center justify-end gap-2">
      <div className="w-55">
        <Select
          aria-label="Billing organization"
          placeholder="All billing organizations"
          options={useBillingOrgOptions()}
          value={salesFilter.billingOrgId ?? ""}
          onValueChange={(billingOrgId) => onChange({ ...salesFilter, billingOrgId })}
        />
      </div>
      <FinancialYearSwitcher year={salesFilter.fy} onChange={(fy) => onChange({ ...salesFilter, fy })} />
    </div>
  );
}
