import { useState } from "react";
import type { ClientServiceEnrollment } from "@/contract/clientServiceEnrollments";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { formatNumber } from "@/ui/kit/numbers";
import { useToday } from "@/ui/kit/useToday";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { EditDialog } from "@/ui/records/EditDialog";

function titleFor([first, ...others]: readonly ClientServiceEnrollment[]): string {
  if (others.length > 0) return `Switch on ${formatNumber(others.length + 1)} services`;
  return first.enabled ? `Start from — ${first.serviceName}` : `Switch on ${first.serviceName}`;
}

/** Of one service that the client takes already it is known. */
const knownStart = ([first, ...others]: readonly ClientServiceEnrollment[]) =>
  others.length === 0 && first.enabled ? first.activeFrom : undefined;

interface StartFromDialogProps {
  /** Recurring ones, at least one. */
  services: readonly ClientServiceEnrollment[];
  /** Resolves to how many services were saved. `startRead` is the stored month that the user knows. */
  onSave: (month: string, startRead?: string) => Promise<number>;
  onClose: () => void;
}

/** Asks from which month on the firm files for a client. */
export function StartFromDialog({ services, onSave, onClose }: StartFromDialogProps) {
  const today = useToday();
  const [known] = useState(() => knownStart(services));
  const proposed = (known ?? today).slice(0, 7);
  const [month, setMonth] = useStateWithDefault(proposed);
  const [isSaving, setIsSaving] = useState(false);
  /** After a refusal, the user has read of a colleague's month, and saves over it. */
  const [isRefused, setIsRefused] = useState(false);

  async function saveStartFrom() {
    setIsSaving(true);
    const saved = await onSave(month, isRefused ? undefined : known);
    setIsSaving(false);
    setIsRefused(saved === 0);
    // The chosen month stays while nothing could be saved.
    if (saved > 0) onClose();
  }

  return (
    <EditDialog
      title={titleFor(services)}
      width={440}
      form={{ isChanged: month !== proposed }}
      onSave={saveStartFrom}
      isSaving={isSaving}
      // A year that is being typed begins with zeros.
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
