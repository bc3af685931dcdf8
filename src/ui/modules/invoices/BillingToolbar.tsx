import { LayoutGrid } from "lucide-react";
import { useBillingOrgOptions } from "@/ui/data/billingOrgs";
import { Button } from "@/ui/kit/Button";
import { FilterPills } from "@/ui/kit/fields/FilterPills";
import { Icon } from "@/ui/kit/Icon";
import { openModule } from "@/ui/navigation/shellStore";
import { FinancialYearSwitcher } from "@/ui/records/FinancialYearSwitcher";
import { ListToolbar } from "@/ui/records/ListToolbar";
import type { List } from "@/ui/records/useList";

interface BillingToolbarProps<T extends { id: string }> {
  /** The result of `useBillingList`. */
  list: Pick<List<T>, "records" | "filters" | "query" | "changeQuery"> & {
    year: number;
    selectYear: (year: number) => void;
  };
}

/** Filters invoices or receipts by billing organisation, financial year and search text. */
export function BillingToolbar<T extends { id: string }>({ list }: BillingToolbarProps<T>) {
  const billingOrgs = useBillingOrgOptions();
  const { billingOrg = "" } = list.query.chosen;
  return (
    <ListToolbar
      list={list}
      placeholder="Search invoice…"
      startContent={
        <>
          <div className="flex min-w-0 flex-[1_1_340px] items-center gap-1">
            <FilterPills
              aria-label="Billing organisation"
              options={[{ value: "", label: "Consolidated" }, ...billingOrgs]}
              value={billingOrg}
              onValueChange={(chosen) => list.changeQuery({ chosen: { billingOrg: chosen } })}
            />
            <Button variant="ghost" onClick={() => openModule("settings")}>
              <Icon icon={LayoutGrid} size={14} />
              Manage
            </Button>
          </div>
          <FinancialYearSwitcher year={list.year} onChange={list.selectYear} />
        </>
      }
    />
  );
}
