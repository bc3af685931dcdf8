import { useState } from "react";
import { registerShort } from "@/rules/secretarial/catalogue";
import { useImportSecretarialCompany } from "@/ui/data/secretarial";
import { Button } from "@/ui/kit/Button";
import { Dialog } from "@/ui/kit/overlays/Dialog";
import { showErrorToast, useToastStore } from "@/ui/kit/overlays/toastStore";
import { base64ToText } from "@/ui/records/exports";
import { useSaving } from "@/ui/records/useSaving";
import { NOT_A_BACKUP_MESSAGE, type PendingImport, parseBackup, tooManyEntriesMessage } from "./backup";

/**
 * Imports companies from a backup file. Render `dialog` outside of the screen's content, which is replaced as soon as
 * the first company is imported. `onImported` gets the id of the last imported company.
 */
export function useBackupImport(onImported: (companyId: string) => void) {
  const [pending, setPending] = useState<PendingImport[]>();

  async function chooseFile() {
    try {
      const file = await window.api.pickFile();
      if (file) setPending(parseBackup(JSON.parse(base64ToText(file.base64Data))));
    } catch {
      // The original error, such as invalid JSON, wouldn't help the user.
      showErrorToast("Could not read the file", new Error(NOT_A_BACKUP_MESSAGE));
    }
  }

  return {
    chooseFile,
    dialog: pending && (
      <ImportBackupDialog
        pending={pending}
        onPendingChange={setPending}
        onImported={onImported}
        onClose={() => setPending(undefined)}
      />
    ),
  };
}

interface ImportBackupDialogProps {
  pending: readonly PendingImport[];
  /** Called after a failure, with the companies that aren't imported yet. */
  onPendingChange: (pending: PendingImport[]) => void;
  onImported: (companyId: string) => void;
  onClose: () => void;
}

/** Shows the contents of a backup, and imports its companies when the user confirms. */
function ImportBackupDialog({ pending, onPendingChange, onImported, onClose }: ImportBackupDialogProps) {
  const importCompany = useImportSecretarialCompany();

  async function importAll() {
    let lastId: string | undefined;
    let importedCount = 0;
    try {
      for (const { input } of pending) {
        if (tooManyEntriesMessage(input.records)) throw new Error(tooManyEntriesMessage(input.records));
        const { company, imported } = await importCompany.mutateAsync(input);
        useToastStore
          .getState()
          .push({ title: `Imported ${imported} entries for ${company.name}`, tone: "success" });
        lastId = company.id;
        importedCount += 1;
      }
      onClose();
    } catch (error) {
      showErrorToast(
        importedCount > 0 ? `Imported ${importedCount} of ${pending.length} companies` : "Could not import",
        error,
      );
      // Otherwise the next attempt would import the same companies again.
      onPendingChange(pending.slice(importedCount));
    }
    if (lastId) onImported(lastId);
  }
  const { save: startImport, isSaving: isImporting } = useSaving(importAll, {
    errorTitle: "Could not import",
  });

  return (
    <Dialog
      title="Import backup"
      subtitle="Each company is added as a new company with all its entries"
      hasUnsavedInput
      onClose={onClose}
      isSaving={isImporting}
      footer={
        <>
          <Button size="sm" disabled={isImporting} onClick={onClose}>
            Cancel
          </Button>
          <Button size="sm" variant="primary" disabled={isImporting} onClick={() => startImport()}>
            {`Import ${pending.length > 1 ? `${pending.length} companies` : "company"}`}
          </Button>
        </>
      }
    >
      {pending.map((company, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two companies of a file may be alike
        <PendingImportSummary key={index} {...company} />
      ))}
      <p className="text-faint text-small">
        Older entries are upgraded as the register book does (e.g. “Increase in authorised capital” becomes
        “Change in authorised capital”). Uploaded documents are not part of a backup. A company whose CIN is
        already in this firm cannot be imported again.
      </p>
    </Dialog>
  );
}

const PendingImportSummary = ({ input, counts, cinDropped, skipped }: PendingImport) => (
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
