import { useState } from "react";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import type { CompanyCheck } from "@/rules/secretarial/companyFindings";
import { formatDateOnly } from "@/ui/kit/dates";
import { ExportBackupButton, ImportBackupButton } from "@/ui/modules/secretarial/company/BackupButtons";
import { CheckList } from "@/ui/modules/secretarial/register/CheckList";
import { type OpenEntry, OpenEntryDialog } from "@/ui/modules/secretarial/register/OpenEntryDialog";
import { RegisterHeader } from "@/ui/modules/secretarial/register/RegisterHeader";
import type { RegisterBook } from "@/ui/modules/secretarial/registerBook";
import type { Findings } from "@/ui/modules/secretarial/useFindings";
import { Card, CardSection, EmptyText } from "./Card";
import { CompanyFacts } from "./CompanyFacts";
import { FilingDeadlines } from "./FilingDeadlines";
import { RegisterTiles } from "./RegisterTiles";

const MAX_SHOWN_CHECKS = 40;

function checksBadge(checks: readonly CompanyCheck[]) {
  const issues = checks.filter(({ lv }) => lv === "bad").length;
  if (issues > 0) return { text: `${issues} issue${issues > 1 ? "s" : ""}`, variant: "danger" } as const;
  if (checks.length > 0) return { text: `${checks.length} to review`, variant: "warning" } as const;
  return { text: "Consistent", variant: "success" } as const;
}

interface OverviewPageProps extends Findings {
  company: SecretarialCompany;
  book: RegisterBook;
  /** Opens a tab of the company's registers. */
  onSelectView: (view: string) => void;
  onImport: () => void;
}

/** The overview of a company's registers: deadlines, contradictions between registers, and missing documents. */
export function OverviewPage({
  company,
  book,
  dues,
  checks,
  flags,
  onSelectView,
  onImport,
}: OverviewPageProps) {
  const { name, cin, kind, incDate, clientName } = company;
  const [openEntry, setOpenEntry] = useState<OpenEntry>();

  /** Opens the entry that a finding is about, or the tab where the user can correct it. */
  function openOrigin(check: CompanyCheck) {
    if (check.reg) setOpenEntry(check);
    else onSelectView(check.go);
  }

  return (
    <>
      <RegisterHeader
        title={name}
        actions={
          <>
            <ImportBackupButton onClick={onImport} />
            <ExportBackupButton company={company} book={book} />
          </>
        }
      >
        {cin && (
          <>
            <span className="font-mono">{cin}</span>
            {" · "}
          </>
        )}
        {[kind, incDate && `Incorporated ${formatDateOnly(incDate)}`, clientName && `Client: ${clientName}`]
          .filter(Boolean)
          .join(" · ")}
      </RegisterHeader>
      <Card className="grid grid-cols-2 max-[1279px]:grid-cols-1 max-[1279px]:*:not-first:border-t max-[1279px]:*:not-first:border-l-0 *:not-first:border-faint *:not-first:border-l">
        <FilingDeadlines dues={dues} onOpenEntry={setOpenEntry} />
        <CompanyFacts ctx={book.ctx} />
      </Card>
      <Card>
        <CardSection title="Cross-register checks" badge={checksBadge(checks)}>
          {checks.length === 0 ? (
            <EmptyText>
              All registers agree with each other. Checks cover authorised capital, holdings, distinctive
              numbers, certificates, meetings, directors, filings and demat.
            </EmptyText>
          ) : (
            <div className="px-4 pb-4">
              <CheckList
                checks={checks.slice(0, MAX_SHOWN_CHECKS)}
                onOpen={(index) => openOrigin(checks[index])}
              />
              {checks.length > MAX_SHOWN_CHECKS && (
                <p className="mt-2 text-small text-subtle">and {checks.length - MAX_SHOWN_CHECKS} more</p>
              )}
            </div>
          )}
        </CardSection>
      </Card>
      <Card>
        <RegisterTiles ctx={book.ctx} flags={flags} onSelectView={onSelectView} />
      </Card>
      <p className="shrink-0 text-small text-subtle">
        Due dates use standard Companies Act, 2013 and FEMA timelines: PAS-3 15 days; MGT-14, SH-7, DIR-12,
        INC-22, BEN-2, CHG-1, CHG-4, FC-GPR 30 days; FC-TRS 60 days; share certificates 60 days; AGM within 6
        months of year end (9 months for the first year, none for an OPC); AOC-4 30 days and MGT-7/7A 60 days
        after the AGM; DPT-3 by 30 June.
      </p>
      <OpenEntryDialog
        company={company}
        book={book}
        entry={openEntry}
        onClose={() => setOpenEntry(undefined)}
      />
    </>
  );
}
