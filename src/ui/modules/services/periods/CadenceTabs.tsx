import { CADENCE_TABS, type CadenceFilter } from "@/rules/services/periodMatrix";
import { SegmentedTabs } from "@/ui/kit/SegmentedTabs";

interface CadenceTabsProps {
  value: CadenceFilter;
  onChange: (cadence: CadenceFilter) => void;
}

export const CadenceTabs = ({ value, onChange }: CadenceTabsProps) => (
  <SegmentedTabs
    variant="pill"
    aria-label="Cadence"
    items={CADENCE_TABS}
    value={value}
    onValueChange={(id) => onChange(id as CadenceFilter)}
    scrollable={false}
  />
);
