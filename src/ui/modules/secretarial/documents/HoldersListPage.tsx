import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { HOLDERS_LIST } from "@/rules/secretarial/documents/holdersList";
import { RegisterHeader } from "@/ui/modules/secretarial/register/RegisterHeader";
import type { RegisterBook } from "@/ui/modules/secretarial/registerBook";
import { DraftForm } from "./DraftForm";
import { useDraftState } from "./useDraftState";

interface HoldersListPageProps {
  company: SecretarialCompany;
  book: RegisterBook;
}

/** The page to create a document that lists the holders of a company's securities on a date. */
export function HoldersListPage({ company, book }: HoldersListPageProps) {
  const [draft, setDraft] = useDraftState("holders", company);
  return (
    <>
      <RegisterHeader title="Lists of security holders">{company.name}</RegisterHeader>
      <DraftForm company={company} book={book} def={HOLDERS_LIST} draft={draft} onChange={setDraft} />
    </>
  );
}
