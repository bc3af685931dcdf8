import { Calendar } from "lucide-react";
import { useRef, useState } from "react";
import {
  useCreateInvoiceFollowUp,
  useDeleteInvoiceFollowUp,
  useInvoiceFollowUps,
  useSetInvoiceFollowUpCompleted,
} from "@/ui/data/invoiceLinks";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { formatDateOnly } from "@/ui/kit/dates";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { Input } from "@/ui/kit/fields/Input";
import { useFocusFallback } from "@/ui/kit/overlays/useFocusFallback";
import { useToday } from "@/ui/kit/useToday";
import { useDraft } from "@/ui/navigation/useDraft";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { UnavailableRecordNote, useKeepRecordOpen } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { useSavedToggle } from "@/ui/records/useSavedToggle";
import { useSaving } from "@/ui/records/useSaving";
import { AddButton, RemoveButton } from "./LinkSections";
import { EmptyText, SidebarSection } from "./SidebarSection";

/** The dates on which the firm wants to remind the client to pay. */
export function FollowUpSection({ invoiceId }: { invoiceId: string }) {
  const query = useInvoiceFollowUps(invoiceId);
  const [draft, setDraft] = useDraft<{ dueDate?: string; note: string }>(`invoice ${invoiceId} follow-up`);
  const [isAdding, setIsAdding] = useState(draft !== undefined);
  const [defaultDueDate, setDefaultDueDate] = useStateWithDefault(useToday());
  const { dueDate = defaultDueDate, note = "" } = draft ?? {};
  const unavailableReason = useKeepRecordOpen(isAdding && note.trim() !== "");
  const creation = useSaving(useCreateInvoiceFollowUp(invoiceId).mutateAsync, {
    errorTitle: "Could not add follow-up",
    close: () => {
      setIsAdding(false);
      setDefaultDueDate(dueDate);
      setDraft(undefined);
    },
  });
  const addButton = useRef<HTMLButtonElement>(null);
  const focusFallback = useFocusFallback(() => (isAdding ? undefined : addButton.current));
  const removal = useSaving(useDeleteInvoiceFollowUp().mutateAsync, {
    errorTitle: "Could not delete follow-up",
  });

  return (
    <SidebarSection
      icon={Calendar}
      title="Follow-Up"
      action={
        <AddButton
          ref={addButton}
          label="New follow-up"
          isOpen={isAdding}
          onClick={() => setIsAdding(!isAdding)}
        />
      }
    >
      {query.data?.length ? (
        <ul className="grid gap-2">
          {query.data.map(({ id, dueDate, note, completed }) => {
            const text = [formatDateOnly(dueDate), note].filter(Boolean).join(" — ");
            return (
              <li key={id} className="flex items-start gap-2 text-small leading-4.5">
                <CompletedCheckbox id={id} completed={completed} label={text} />
                <p className={cn("wrap-anywhere flex-1", completed && "text-fainter line-through")}>{text}</p>
                <RemoveButton
                  label={`Delete the follow-up of ${text}`}
                  disabled={removal.isSaving}
                  onClick={() => removal.save(id)}
                />
              </li>
            );
          })}
        </ul>
      ) : (
        <QueryState query={query} noun="follow-ups">
          {!isAdding && <EmptyText>No follow-ups found.</EmptyText>}
        </QueryState>
      )}
      {isAdding && (
        <form
          {...focusFallback}
          className="mt-2 grid gap-2"
          onSubmit={(event) => {
            event.preventDefault();
            creation.save({ dueDate, note: note.trim() || undefined });
          }}
        >
          <Input
            type="date"
            aria-label="Due date"
            value={dueDate}
            onChange={(event) => setDraft({ dueDate: event.target.value, note })}
          />
          <Input
            placeholder="Note (optional)"
            aria-label="Note"
            maxLength={2000}
            value={note}
            onChange={(event) => setDraft({ ...draft, note: event.target.value })}
          />
          {unavailableReason && <UnavailableRecordNote reason={unavailableReason} />}
          <Button
            type="submit"
            variant="tinted"
            disabled={creation.isSaving || !dueDate || !!unavailableReason}
          >
            Add Follow-Up
          </Button>
        </form>
      )}
    </SidebarSection>
  );
}

function CompletedCheckbox({ id, completed, label }: { id: string; completed: boolean; label: string }) {
  const setCompleted = useSetInvoiceFollowUpCompleted().mutateAsync;
  const completedToggle = useSavedToggle(completed, (completed) => setCompleted({ id, completed }), {
    errorTitle: "Could not update follow-up",
  });
  return (
    <Checkbox
      className="mt-px"
      aria-label={label}
      checked={completedToggle.isOn}
      disabled={completedToggle.isSaving}
      onCheckedChange={completedToggle.toggle}
    />
  );
}
