import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { REGISTERS, SECRETARIAL_TABS } from "@/rules/secretarial/catalogue";
import type { RegisterBook } from "@/ui/modules/secretarial/registerBook";
import { EntryDialog } from "./EntryDialog";

/** The entry in the open dialog. */
export interface OpenEntry {
  reg: SecretarialRegister;
  /** Undefined for a new entry. */
  id?: string;
}

interface OpenEntryDialogProps {
  company: SecretarialCompany;
  book: RegisterBook;
  entry: OpenEntry | undefined;
  onClose: () => void;
}

const registerTitle = (register: SecretarialRegister): string =>
  SECRETARIAL_TABS.find(({ key }) => key === register)?.title ?? "Certificate Events";

/** The dialog for an entry, for pages with entries of several registers. Without an `entry`, the dialog is closed. */
export const OpenEntryDialog = ({ entry, ...dialog }: OpenEntryDialogProps) =>
  entry && (
    <EntryDialog
      {...dialog}
      key={entry.id}
      def={REGISTERS[entry.reg]}
      title={registerTitle(entry.reg)}
      recordId={entry.id}
    />
  );
