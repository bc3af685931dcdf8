import { useState } from "react";
import { registerShort } from "@/rules/secretarial/catalogue";
import { useImportSecretarialCompany } from "@/ui/data/secretarial";
import { Button } from "@/ui/kit/Button";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { showErrorToast, useToastStore } from "@/ui/kit/overlays/toastStore";
import { base64ToText } from "@/ui/records/exports";
import { useSaving } from "@/ui/records/useSaving";
import { NO_BACKUP, type PendingImport, parseBackup, tooLong } from "./backup";

/**
 * Brings companies in from a backup file. The dialog stands beside the screen's content, which changes as soon as the
 * first of them is there. `onImported` gets the last one.
 */
export function useBackupImport(onImported: (companyId: string) => void) {
  const [pending, setPending] = useState<PendingImport[]>();

  async function pick() {
    try {
      const file = await window.api.pickFile();
      if (file) setPending(parseBackup(JSON.parse(base64ToText(file.base64Data))));
    } catch {
      // Whatever it was that couldn't be read, it is no backup.
      showErrorToast("Could not read the file", new Error(NO_BACKUP));
    }
  }

  return {
    pick,
    dialog: pending && (
      <ImportBackupDialog
        pending={pending}
        onLeft={setPending}
        onImported={onImported}
        onClose={() => setPending(undefined)}
      />
    ),
  };
}

interface ImportBackupDialogProps {
  pending: readonly PendingImport[];
  /** Those that didn't come in. */
  onLeft: (pending: PendingImport[]) => void;
  onImported: (companyId: string) => void;
  onClose: () => void;
}

/** What a backup holds, before it comes in as new companies. */
function ImportBackupDialog({ pending, onLeft, onImported, onClose }: ImportBackupDialogProps) {
  const send = useImportSecretarialCompany();

  async function importAll() {
    let lastId: string | undefined;
    let done = 0;
    try {
      for (const { input } of pending) {
        if (tooLong(input.records)) throw new Error(tooLong(input.records));
        const { company, imported } = await send.mutateAsync(input);
        useToastStore
          .getState()
          .push({ title: `Imported ${imported} entries for ${company.name}`, tone: "success" });
        lastId = company.id;
        done += 1;
      }
      onClose();
    } catch (error) {
      showErrorToast(
        done > 0 ? `Imported ${done} of ${pending.length} companies` : "Could not import",
        error,
      );
      // Those that came in would be sent again.
      onLeft(pending.slice(done));
    }
    if (lastId) onImported(lastId);
  }
  const { save: run, isSaving: isRunning } = useSaving(importAll, { errorTitle: "Could not import" });

  return (
    <Dialog
      title="Import backup"
      subtitle="Each company is added as a new company with all its entries"
      hasUnsavedInput
      onClose={onClose}
      isSaving={isRunning}
      footer={
        <>
          <Button size="sm" disabled={isRunning} onClick={onClose}>
            Cancel
          </Button>
          <Button size="sm" variant="primary" disabled={isRunning} onClick={() => run()}>
            {`Import ${pending.length > 1 ? `${pending.length} companies` : "company"}`}
          </Button>
        </>
      }
    >
      {pending.map((company, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two companies of a file may be alike
        <PendingCompany key={index} {...company} />
      ))}
      <p className="text-faint text-small">
        Older entries are upgraded as the register book does (e.g. “Increase in authorised capital” becomes
        “Change in authorised capital”). Uploaded documents are not part of a backup. A company whose CIN is
        already in this firm cannot be imported again.
      </p>
    </Dialog>
  );
}

const PendingCompany = ({ input, counts, cinDropped, skipped }: PendingImport) => (
  <section className="mb-3 rounded-control border border-faint px-3.5 py-3">
    <h3 className="font-semibold text-primary">{input.company.name}</h3>
    <p className="text-subtle">
      {[input.company.cin, input.company.kind, `${input.records.length} entries`].filter(Boolean).join(" · ")}
    </p>
    <ul className="flex flex-wrap gap-x-4 text-small text-subtle">
      {[...counts].map(([register, count]) => (
        <li key={register}>
          {registerShort(register)}: {count}
        </li>
      ))}
    </ul>
    {cinDropped && (
      <p className="mt-1 text-small text-warning">
        The CIN is not a valid 21-character CIN and will be left out. Add it under Edit company.
      </p>
    )}
    {skipped > 0 && (
      <p className="mt-1 text-small text-warning">{skipped} entries of unknown registers will be left out.</p>
    )}
  </section>
);
