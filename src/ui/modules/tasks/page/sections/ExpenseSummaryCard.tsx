import { IndianRupee, Pencil } from "lucide-react";
import type { HueName } from "@/ui/kit/hues";
import { IconButton } from "@/ui/kit/IconButton";
import { formatAmount } from "@/ui/kit/numbers";
import { showComingSoonToast } from "@/ui/kit/overlays/toastStore";
import { StatTile } from "@/ui/kit/StatTile";

interface ExpenseSummaryCardProps {
  hue: HueName;
  label: string;
  /** Undefined while the expenses load. */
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
        <IconButton icon={Pencil} title="Edit Budget" onClick={() => showComingSoonToast("Edit Budget")} />
      )
    }
  />
);
