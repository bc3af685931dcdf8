import { useState } from "react";
import type { ClientServiceEnrollment } from "@/contract/clientServiceEnrollments";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { formatNumber } from "@/ui/kit/numbers";
import { useToday } from "@/ui/kit/useToday";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { EditDialog } from "@/ui/records/EditDialog";

function getTitle([first, ...others]: readonly ClientServiceEnrollment[]): string {
  if (others.length > 0) return `Switch on ${formatNumber(others.length + 1)} services`;
  return first.enabled ? `Start from — ${first.serviceName}` : `Switch on ${first.serviceName}`;
}

/** Returns the stored month if the dialog edits a single service that the client already uses. */
const getStoredMonth = ([first, ...others]: readonly ClientServiceEnrollment[]) =>
  others.length === 0 && first.enabled ? first.activeFrom : undefined;

interface FirstServiceMonthDialogProps {
  /** At least one recurring service. */
  services: readonly ClientServiceEnrollment[];
  /**
   * Returns the number of saved services. With `originalMonth`, the save fails if another user has changed this month
   * since.
   */
  onSave: (month: string, originalMonth?: string) => Promise<number>;
  onClose: () => void;
}

/** Asks for the first month for which the firm handles the client's filings. */
export function FirstServiceMonthDialog({ services, onSave, onClose }: FirstServiceMonthDialogProps) {
  const today = useToday();
  const [originalMonth] = useState(() => getStoredMonth(services));
  const initialMonth = (originalMonth ?? today).slice(0, 7);
  const [month, setMonth] = useStateWithDefault(initialMonth);
  const [isSaving, setIsSaving] = useState(false);
  /** Whether the last save has failed. If another user's change was the reason, the next save replaces that change. */
  const [hasFailed, setHasFailed] = useState(false);

  async function saveFirstMonth() {
    setIsSaving(true);
    const savedCount = await onSave(month, hasFailed ? undefined : originalMonth);
    setIsSaving(false);
    setHasFailed(savedCount === 0);
    // If nothing was saved, the dialog stays open with the chosen month.
    if (savedCount > 0) onClose();
  }

  return (
    <EditDialog
      title={getTitle(services)}
      width={440}
      form={{ isChanged: month !== initialMonth }}
      onSave={saveFirstMonth}
      isSaving={isSaving}
      // A year that is still being typed starts with zeros, such as 0002.
      canSave={month >= "1900"}
      onClose={onClose}
    >
      <FormField
        label="Start from"
        required
        hint="Filings due from this month onward are tracked for this client. Earlier months show as N/A in Recurring and Compliance, and no tasks are created for them."
      >
        <Input type="month" value={month} onChange={(event) => setMonth(event.target.value)} />
      </FormField>
    </EditDialog>
  );
}
