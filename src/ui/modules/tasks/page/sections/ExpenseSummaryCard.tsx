import { IndianRupee, Pencil } from "lucide-react";
import { Button } from "@/ui/kit/Button";
import type { HueName } from "@/ui/kit/hues";
import { Icon } from "@/ui/kit/Icon";
import { formatAmount } from "@/ui/kit/numbers";
import { StatTile } from "@/ui/kit/StatTile";
import { tellComingSoon } from "@/ui/kit/toastStore";

interface ExpenseSummaryCardProps {
  hue: HueName;
  label: string;
  /** None while it isn't known. */
  amount: number | undefined;
  tone?: "success";
  editable?: boolean;
}

export const ExpenseSummaryCard = ({ hue, label, amount, tone, editable }: ExpenseSummaryCardProps) => (
  <StatTile
    icon={IndianRupee}
    hue={hue}
    label={label}
    value={formatAmount(amount, "ungrouped")}
    tone={tone}
    action={
      editable && (
        <Button
          variant="ghost"
          size="icon-sm"
          title="Edit Budget"
          aria-label="Edit Budget"
          onClick={() => tellComingSoon("Edit Budget")}
        >
          <Icon icon={Pencil} size={14} />
        </Button>
      )
    }
  />
);
