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
import { Card, Empty, Section } from "./Card";
import { CompanyFacts } from "./CompanyFacts";
import { FilingDeadlines } from "./FilingDeadlines";
import { RegisterTiles } from "./RegisterTiles";

const MOST_CHECKS = 40;

function badgeFor(checks: readonly CompanyCheck[]) {
  const issues = checks.filter(({ lv }) => lv === "bad").length;
  if (issues > 0) return { text: `${issues} issue${issues > 1 ? "s" : ""}`, variant: "danger" } as const;
  if (checks.length > 0) return { text: `${checks.length} to review`, variant: "warning" } as const;
  return { text: "Consistent", variant: "success" } as const;
}

interface OverviewPageProps extends Findings {
  company: SecretarialCompany;
  book: RegisterBook;
  /** Goes to a page of the book. */
  onOpen: (view: string) => void;
  onImport: () => void;
}

/** A company's book at a glance: what is due, what contradicts, what is complete. */
export function OverviewPage({ company, book, dues, checks, flags, onOpen, onImport }: OverviewPageProps) {
  const { name, cin, kind, incDate, clientName } = company;
  const [entry, setEntry] = useState<OpenEntry>();

  function openCheck(check: CompanyCheck) {
    if (check.reg) setEntry(check);
    else onOpen(check.go);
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
        <FilingDeadlines dues={dues} onOpen={setEntry} />
        <CompanyFacts ctx={book.ctx} />
      </Card>
      <Card>
        <Section title="Cross-register checks" badge={badgeFor(checks)}>
          {checks.length === 0 ? (
            <Empty>
              All registers agree with each other. Checks cover authorised capital, holdings, distinctive
              numbers, certificates, meetings, directors, filings and demat.
            </Empty>
          ) : (
            <div className="px-4 pb-4">
              <CheckList checks={checks.slice(0, MOST_CHECKS)} onOpen={(index) => openCheck(checks[index])} />
              {checks.length > MOST_CHECKS && (
                <p className="mt-2 text-small text-subtle">and {checks.length - MOST_CHECKS} more</p>
              )}
            </div>
          )}
        </Section>
      </Card>
      <Card>
        <RegisterTiles ctx={book.ctx} flags={flags} onOpen={onOpen} />
      </Card>
      <p className="shrink-0 text-small text-subtle">
        Due dates use standard Companies Act, 2013 and FEMA timelines: PAS-3 15 days; MGT-14, SH-7, DIR-12,
        INC-22, BEN-2, CHG-1, CHG-4, FC-GPR 30 days; FC-TRS 60 days; share certificates 60 days; AGM within 6
        months of year end (9 months for the first year, none for an OPC); AOC-4 30 days and MGT-7/7A 60 days
        after the AGM; DPT-3 by 30 June.
      </p>
      <OpenEntryDialog company={company} book={book} entry={entry} onClose={() => setEntry(undefined)} />
    </>
  );
}
