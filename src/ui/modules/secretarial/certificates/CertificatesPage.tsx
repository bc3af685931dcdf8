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
import { AsOnDateInput } from "@/ui/modules/secretarial/panels/AsOnDateInput";
import { Note, PageSection } from "@/ui/modules/secretarial/panels/PageSection";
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
import { certificatesCsv } from "./certificatesCsv";
import { createReportPdfInput, createReportSheet } from "./historyReport";
import { LinkedCertificates } from "./LinkedCertificates";

interface CertificatesPageProps {
  company: SecretarialCompany;
  book: RegisterBook;
}

/** Shows a company's share certificates on a date, with their status and the certificates that they replaced. */
export function CertificatesPage({ company, book }: CertificatesPageProps) {
  const { ctx } = book;
  const { can } = usePermissions();
  const today = useToday();
  const [asOf, setAsOf] = useStateWithDefault(today);
  const [openEntry, setOpenEntry] = useState<OpenEntry>();
  const { list, notes, fams } = useMemo(() => certList(ctx, asOf), [ctx, asOf]);

  const baseFileName = `${slug(company.name)}-share-certificates`;
  const csvExport = useSaving(() => exportCsv(toCsv(certificatesCsv(list)), `${baseFileName}-${asOf}.csv`), {
    successMessage: (isSaved) => isSaved && "CSV exported",
    errorTitle: "Could not export",
  });
  const excelExport = useSaving(
    async () =>
      exportXlsx({
        ...(await runInSlices(createReportSheet(ctx))),
        sheetName: "Share certificates",
        fileName: `${baseFileName}-report.xlsx`,
      }),
    { successMessage: (isSaved) => isSaved && "Excel report saved", errorTitle: "Couldn't build the report" },
  );
  const pdfExport = useSaving(
    async () => downloadReportPdf(await runInSlices(createReportPdfInput(ctx)), `${baseFileName}-report.pdf`),
    {
      successMessage: (isSaved) => isSaved && "PDF report saved",
      errorTitle: "Couldn't build the report",
    },
  );

  function openEntryById(id: string) {
    const record = book.recordById(id);
    if (record) setOpenEntry({ reg: record.register, id });
  }

  return (
    <>
      <RegisterHeader
        title="Share Certificates"
        actions={
          <>
            <AsOnDateInput date={asOf} onChange={setAsOf} />
            {can("secretarial", "export") &&
              list.length > 0 &&
              Object.entries({
                "Export CSV": csvExport,
                "Report (Excel)": excelExport,
                "Report (PDF)": pdfExport,
              }).map(([label, { save, isSaving }]) => (
                <Button key={label} disabled={isSaving} onClick={() => save()}>
                  <Icon icon={Download} size={14} />
                  {label}
                </Button>
              ))}
            {can("secretarial", "create") && (
              <Button variant="primary" onClick={() => setOpenEntry({ reg: "certev" })}>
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
      <CertificateTotals certificates={list} heldShares={members(ctx, asOf).T.total} />
      {fams.length > 0 && <LinkedCertificates families={fams} />}
      <CertificatesTable certificates={list} onOpenEntry={openEntryById} />
      {notes.length > 0 && (
        <PageSection title="Points to review">
          <CheckList checks={notes} onOpen={(index) => openEntryById(notes[index].id)} />
        </PageSection>
      )}
      <Note>
        Built from the certificate numbers in Allotments, the surrendered certificate numbers in Transfers and
        the entries recorded here for splits, consolidations, replacements and certificates issued on
        transfer. Certificates with the same colour and letter are linked: an original and the certificates it
        was split into, or the certificates consolidated into one. Select a row to see its full history.
      </Note>
      <OpenEntryDialog
        company={company}
        book={book}
        entry={openEntry}
        onClose={() => setOpenEntry(undefined)}
      />
    </>
  );
}
