import type { InvoiceLineItem } from "@/contract/invoices";
import { amountsOf } from "@/rules/invoices/money";
import { formatAmount } from "@/ui/kit/numbers";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";

interface ReplaceLinesDialogProps {
  /** "invoice" */
  noun: string;
  /** What somebody else has made of the lines. */
  others: readonly Pick<InvoiceLineItem, "description" | "quantity" | "price" | "taxRatePercent">[];
  onReplace: () => void;
  onClose: () => void;
}

/** Lines are saved as a whole: asks before the user's take the place of some that he hasn't seen. */
export function ReplaceLinesDialog({ noun, others, onReplace, onClose }: ReplaceLinesDialogProps) {
  const lines = others.map((line) => `${line.description} (${formatAmount(amountsOf(line).total)})`);
  return (
    <ConfirmDialog
      onClose={onClose}
      title="Replace the lines?"
      description={`Somebody else has changed this ${noun} meanwhile. It has these lines now: ${lines.join(", ")}. Yours will take their place.`}
      confirmLabel="Save mine"
      onConfirm={onReplace}
    />
  );
}
