import { financialYearOf } from "@/rules/calendar/financialYear";
import { useBillingOrgOptions } from "@/ui/data/billingOrgs";
import type { SalesPart } from "@/ui/data/salesAnalytics";
import { localTodayIso } from "@/ui/kit/dates";
import { Select } from "@/ui/kit/fields/Select";
import { FinancialYearSwitcher } from "@/ui/records/FinancialYearSwitcher";

/** What sales screens start with: this year, and all organisations. */
export const currentSales = (): SalesPart => ({ fy: financialYearOf(localTodayIso()) });

interface SalesPartPickerProps {
  part: SalesPart;
  onChange: (part: SalesPart) => void;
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
