import { Download, FileText, FileType } from "lucide-react";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { inr } from "@/rules/secretarial/common/textAndNumbers";
import { capBlocks } from "@/rules/secretarial/documents/capTableExtract";
import { authCapAt } from "@/rules/secretarial/shares/authorisedCapital";
import { capTable, capTableCsv, countIssued } from "@/rules/secretarial/shares/capTable";
import { hasNegativeBalance } from "@/rules/secretarial/shares/members";
import { usePermissions } from "@/ui/data/authStore";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { useToday } from "@/ui/kit/useToday";
import { LetterheadPicker } from "@/ui/modules/secretarial/documents/LetterheadPicker";
import { useDocumentDownload } from "@/ui/modules/secretarial/documents/useDocumentDownload";
import { useLetterheadChoice } from "@/ui/modules/secretarial/documents/useLetterheadChoice";
import { useSignatureDialog } from "@/ui/modules/secretarial/documents/useSignatureDialog";
import { AsOnDateInput } from "@/ui/modules/secretarial/panels/AsOnDateInput";
import { AuthCapTable } from "@/ui/modules/secretarial/panels/AuthCapTable";
import { Note, PageSection } from "@/ui/modules/secretarial/panels/PageSection";
import { SimpleTable } from "@/ui/modules/secretarial/panels/SimpleTable";
import { CheckList } from "@/ui/modules/secretarial/register/CheckList";
import { RegisterHeader } from "@/ui/modules/secretarial/register/RegisterHeader";
import { type RegisterBook, slug } from "@/ui/modules/secretarial/registerBook";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { exportCsv, toCsv } from "@/ui/records/exports";
import { useSaving } from "@/ui/records/useSaving";
import { HoldersTable } from "./HoldersTable";

interface CapTablePageProps {
  company: SecretarialCompany;
  book: RegisterBook;
}

/** Shows who holds the company's shares and debentures on a date. */
export function CapTablePage({ company, book }: CapTablePageProps) {
  const { ctx } = book;
  const { can } = usePermissions();
  const today = useToday();
  const [asOf, setAsOf] = useStateWithDefault(today);
  const table = capTable(ctx, asOf);
  const { holders, register, classes } = table;
  const { cap, src, lines } = authCapAt(ctx, asOf);

  const letterhead = useLetterheadChoice(company, book, asOf);
  const { download, isBuilding } = useDocumentDownload();
  const signature = useSignatureDialog(book, (kind, signer) => {
    const { lh } = letterhead;
    const blocks = capBlocks(ctx, asOf, signer, lh.name);
    download({ kind, blocks, letterhead: lh, name: fileName, landscape: true });
  });
  const fileName = `${slug(company.name)}-cap-table-${asOf}`;
  const csvExport = useSaving(() => exportCsv(toCsv(capTableCsv(ctx, asOf)), `${fileName}.csv`), {
    successMessage: (isSaved) => isSaved && "CSV exported",
    errorTitle: "Could not export",
  });

  return (
    <>
      <RegisterHeader title="Cap Table">
        {company.name} · Authorised{" "}
        <b className="font-semibold text-secondary">{cap ? `₹${inr(cap)}` : "—"}</b>
        {" · "}
        Paid-up <b className="font-semibold text-secondary">₹{inr(register.paidUp)}</b>
      </RegisterHeader>
      <div className="flex shrink-0 flex-wrap items-center gap-2">
        <AsOnDateInput date={asOf} onChange={setAsOf} />
        {can("secretarial", "export") && holders.length > 0 && (
          <div className="ml-auto flex flex-wrap items-center gap-2">
            <LetterheadPicker {...letterhead} />
            <Button disabled={csvExport.isSaving} onClick={() => csvExport.save()}>
              <Icon icon={Download} size={14} />
              Export CSV
            </Button>
            <Button disabled={isBuilding} onClick={() => signature.open("pdf")}>
              <Icon icon={FileText} size={14} />
              Download PDF
            </Button>
            <Button disabled={isBuilding} onClick={() => signature.open("docx")}>
              <Icon icon={FileType} size={14} />
              Download Word
            </Button>
          </div>
        )}
      </div>
      {holders.some(hasNegativeBalance) && (
        <div className="shrink-0">
          <CheckList
            checks={[
              {
                lv: "bad",
                m: "A holder shows a negative balance: a transfer is recorded against a folio with no matching allotment. Check the folio numbers.",
              },
            ]}
          />
        </div>
      )}
      {holders.length > 0 ? (
        <HoldersTable {...table} />
      ) : (
        <p className="shrink-0 rounded-card border border-faint bg-card px-4 py-8 text-center text-faint shadow-card">
          No holdings on this date. The cap table builds itself from the allotment and transfer registers.
        </p>
      )}
      <div className="grid shrink-0 grid-cols-[minmax(0,4fr)_minmax(0,3fr)] gap-x-4 max-[1439px]:grid-cols-1">
        <PageSection title="Authorised capital">
          {lines.length > 0 ? (
            <>
              <AuthCapTable lines={lines} issuedOf={(line) => countIssued(line, lines, register)} />
              <Note>From the MoA: {src}.</Note>
            </>
          ) : (
            <Note>
              {cap
                ? `Authorised capital ₹${inr(cap)} (${src}). Enter the break-up by type, number and face value in the MoA tab.`
                : "Authorised capital is not recorded. Enter it in the MoA tab (Incorporation entry)."}
            </Note>
          )}
        </PageSection>
        {classes.length > 0 && (
          <PageSection title="Securities by class">
            <SimpleTable
              label="Securities by class"
              rows={classes}
              columns={[
                { header: "Class", cell: ({ name }) => name },
                { header: "Type of securities", cell: ({ type }) => type },
                { header: "Number of securities", numeric: true, cell: ({ qty }) => inr(qty) },
                { header: "Demat", numeric: true, cell: ({ dm }) => inr(dm) },
                { header: "Physical", numeric: true, cell: ({ ph }) => inr(ph) },
                ...(classes.some(({ un }) => un > 0)
                  ? [{ header: "Not recorded", numeric: true, cell: ({ un }: { un: number }) => inr(un) }]
                  : []),
              ]}
            />
          </PageSection>
        )}
      </div>
      <Note>
        Built from allotments (by allotment date) and transfers (by board approval date, else deed date).
        Select a holder to see their register-of-members ledger. Percentage is on equity plus preference
        shares. The PDF and Word downloads are on the company letterhead and signed by the person you choose.
      </Note>
      {signature.dialog}
    </>
  );
}
