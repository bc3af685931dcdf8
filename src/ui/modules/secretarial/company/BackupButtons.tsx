import { Download, Upload } from "lucide-react";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { usePermissions } from "@/ui/data/authStore";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { useToday } from "@/ui/kit/useToday";
import { type RegisterBook, slug } from "@/ui/modules/secretarial/registerBook";
import { textToBase64 } from "@/ui/records/exports";
import { useSaving } from "@/ui/records/useSaving";
import { toBackup, tooManyEntriesMessage } from "./backup";

/** Only visible to users who can add companies. */
export const ImportBackupButton = ({ onClick }: { onClick: () => void }) =>
  usePermissions().can("secretarial", "create") && (
    <Button variant="ghost" onClick={onClick}>
      <Icon icon={Upload} size={14} />
      Import JSON backup
    </Button>
  );

interface ExportBackupButtonProps {
  company: SecretarialCompany;
  book: RegisterBook;
}

/** Saves a company and all entries of its registers as a file. */
export function ExportBackupButton({ company, book: { records } }: ExportBackupButtonProps) {
  const { can } = usePermissions();
  const today = useToday();
  const { save, isSaving } = useSaving(
    () =>
      window.api.saveFile({
        suggestedName: `${slug(company.name)}-secretarial-backup-${today}.json`,
        base64Data: textToBase64(JSON.stringify(toBackup(company, records, today), null, 2)),
      }),
    {
      successMessage: (isSaved) =>
        isSaved && {
          title: "Backup exported",
          body: `${records.length} entries. Uploaded documents are not included. ${tooManyEntriesMessage(records)}`.trim(),
          tone: tooManyEntriesMessage(records) ? "warning" : "success",
        },
      errorTitle: "Could not export backup",
    },
  );
  return (
    can("secretarial", "export") && (
      <Button variant="ghost" disabled={isSaving} onClick={() => save()}>
        <Icon icon={Download} size={14} />
        Export JSON backup
      </Button>
    )
  );
}
