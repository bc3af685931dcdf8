import { Download } from "lucide-react";
import { useMemo, useState } from "react";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { certList } from "@/rules/secretarial/shares/certificateRegister";
import { members } from "@/rules/secretarial/shares/members";
import { usePermissions } from "@/ui/data/authStore";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { useToday } from "@/ui/kit/useToday";
import { downloadReportPdf } from "@/ui/modules/secretarial/documents/saveDocument";
import { AsOnDate } from "@/ui/modules/secretarial/panels/AsOnDate";
import { Note, Part } from "@/ui/modules/secretarial/panels/Part";
import { CheckList } from "@/ui/modules/secretarial/register/CheckList";
import { type OpenEntry, OpenEntryDialog } from "@/ui/modules/secretarial/register/OpenEntryDialog";
import { RegisterHeader } from "@/ui/modules/secretarial/register/RegisterHeader";
import { type RegisterBook, slug } from "@/ui/modules/secretarial/registerBook";
import { runInSlices } from "@/ui/modules/secretarial/runInSlices";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { exportCsv, exportXlsx, toCsv } from "@/ui/records/exports";
import { useSaving } from "@/ui/records/useSaving";
import { CertificatesTable } from "./CertificatesTable";
import { CertificateTotals } from "./CertificateTotals";
import { Families } from "./Families";
import { toPdfInput, toSheet } from "./historyReport";
import { registerCsv } from "./registerCsv";

interface CertificatesPageProps {
  company: SecretarialCompany;
  book: RegisterBook;
}

/** The register of share certificates on a day: which of them stand, and how they came from each other. */
export function CertificatesPage({ company, book }: CertificatesPageProps) {
  const { ctx } = book;
  const { can } = usePermissions();
  const today = useToday();
  const [asOf, setAsOf] = useStateWithDefault(today);
  const [entry, setEntry] = useState<OpenEntry>();
  const { list, notes, fams } = useMemo(() => certList(ctx, asOf), [ctx, asOf]);

  const name = `${slug(company.name)}-share-certificates`;
  const csv = useSaving(() => exportCsv(toCsv(registerCsv(list)), `${name}-${asOf}.csv`), {
    successMessage: (isSaved) => isSaved && "CSV exported",
    errorTitle: "Could not export",
  });
  const excel = useSaving(
    async () =>
      exportXlsx({
        ...(await runInSlices(toSheet(ctx))),
        sheetName: "Share certificates",
        fileName: `${name}-report.xlsx`,
      }),
    { successMessage: (isSaved) => isSaved && "Excel report saved", errorTitle: "Couldn't build the report" },
  );
  const pdf = useSaving(
    async () => downloadReportPdf(await runInSlices(toPdfInput(ctx)), `${name}-report.pdf`),
    {
      successMessage: (isSaved) => isSaved && "PDF report saved",
      errorTitle: "Couldn't build the report",
    },
  );

  function openRecord(id: string) {
    const record = book.recordById(id);
    if (record) setEntry({ reg: record.register, id });
  }

  return (
    <>
      <RegisterHeader
        title="Share Certificates"
        actions={
          <>
            <AsOnDate date={asOf} onChange={setAsOf} />
            {can("secretarial", "export") &&
              list.length > 0 &&
              Object.entries({ "Export CSV": csv, "Report (Excel)": excel, "Report (PDF)": pdf }).map(
                ([label, { save, isSaving }]) => (
                  <Button key={label} disabled={isSaving} onClick={() => save()}>
                    <Icon icon={Download} size={14} />
                    {label}
                  </Button>
                ),
              )}
            {can("secretarial", "create") && (
              <Button variant="primary" onClick={() => setEntry({ reg: "certev" })}>
                Record split / consolidation / replacement
              </Button>
            )}
          </>
        }
      >
        {company.name}
        {company.cin && (
          <>
            {" · "}
            <span className="font-mono">{company.cin}</span>
          </>
        )}
      </RegisterHeader>
      <CertificateTotals list={list} held={members(ctx, asOf).T.total} />
      {fams.length > 0 && <Families families={fams} />}
      <CertificatesTable list={list} onOpen={openRecord} />
      {notes.length > 0 && (
        <Part title="Points to review">
          <CheckList checks={notes} onOpen={(index) => openRecord(notes[index].id)} />
        </Part>
      )}
      <Note>
        Built from the certificate numbers in Allotments, the surrendered certificate numbers in Transfers and
        the entries recorded here for splits, consolidations, replacements and certificates issued on
        transfer. Certificates with the same colour and letter are linked: an original and the certificates it
        was split into, or the certificates consolidated into one. Select a row to see its full history.
      </Note>
      <OpenEntryDialog company={company} book={book} entry={entry} onClose={() => setEntry(undefined)} />
    </>
  );
}
