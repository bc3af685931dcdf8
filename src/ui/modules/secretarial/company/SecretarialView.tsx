import { Landmark } from "lucide-react";
import { type ReactNode, useEffect, useMemo, useState } from "react";
import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import { REGISTERS, SECRETARIAL_TABS } from "@/rules/secretarial/catalogue";
import { usePermissions } from "@/ui/data/authStore";
import { useSecretarialCompanies } from "@/ui/data/secretarial";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { Select } from "@/ui/kit/fields/Select";
import { withCurrent } from "@/ui/kit/fields/selectOptions";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { CapTablePage } from "@/ui/modules/secretarial/capTable/CapTablePage";
import { CertificatesPage } from "@/ui/modules/secretarial/certificates/CertificatesPage";
import { HoldersListPage } from "@/ui/modules/secretarial/documents/HoldersListPage";
import { LetterheadPage } from "@/ui/modules/secretarial/documents/LetterheadPage";
import { ResolutionsPage } from "@/ui/modules/secretarial/documents/ResolutionsPage";
import { MeetingsPage } from "@/ui/modules/secretarial/meetings/MeetingsPage";
import { OverviewPage } from "@/ui/modules/secretarial/overview/OverviewPage";
import { registerPanels } from "@/ui/modules/secretarial/panels/registerPanels";
import { RegisterPage } from "@/ui/modules/secretarial/register/RegisterPage";
import type { RegisterBook } from "@/ui/modules/secretarial/registerBook";
import { useFindings } from "@/ui/modules/secretarial/useFindings";
import { useRegisterBook } from "@/ui/modules/secretarial/useRegisterBook";
import { PageActions } from "@/ui/navigation/PageActions";
import { useFocusOnNavigation } from "@/ui/navigation/useFocusOnNavigation";
import { OpenRecord, OpenRecordContext, useNestedForms } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { ImportBackupButton } from "./BackupButtons";
import { CompanyDialog } from "./CompanyDialog";
import { readLastVisit, saveLastVisit } from "./lastVisit";
import { RegisterNav } from "./RegisterNav";
import { useBackupImport } from "./useBackupImport";

/** The screen with the statutory registers of the firm's companies. It shows one company at a time. */
export function SecretarialView() {
  const { can } = usePermissions();
  const query = useSecretarialCompanies();
  const companies = query.data ?? [];
  const [companyId, setCompanyId] = useState(() => readLastVisit("secretarial.company"));
  const [view, setView] = useState(() => readLastVisit("secretarial.view") ?? "dash");
  /** The id of the company in the open dialog. Null for a new company. */
  const [editedId, setEditedId] = useState<string | null>();
  const selected = companies.find(({ id }) => id === companyId);
  // If the selected company is deleted, the first one is selected, but not while there is unsaved text.
  const { hasUnsavedText, keepOpen } = useNestedForms();
  const openRecordContext = useMemo(() => ({ keepOpen }), [keepOpen]);
  if (!selected && companies.length > 0 && !hasUnsavedText) setCompanyId(companies[0].id);

  const isLoaded = query.data !== undefined;
  useEffect(() => {
    if (isLoaded) saveLastVisit("secretarial.company", selected?.id);
  }, [isLoaded, selected?.id]);
  useEffect(() => saveLastVisit("secretarial.view", view), [view]);

  function showCompany(id: string | undefined) {
    setCompanyId(id);
    setView("dash");
  }
  const backupImport = useBackupImport(showCompany);
  const dialogProps = {
    onSaved: showCompany,
    onDeleted: () => showCompany(undefined),
    onClose: () => setEditedId(undefined),
  };

  return (
    <OpenRecordContext value={openRecordContext}>
      <OpenRecord
        key={companyId}
        record={selected}
        noun="company"
        fallback={
          <ScreenBody>
            <QueryState query={query} noun="companies">
              <EmptyState
                size="lg"
                icon={Landmark}
                hue="purple"
                title="Add your first company"
                description="Each company gets its own MoA, AoA, allotment, transfer, meetings, director, SBO, charges and filing registers. Entries cross-check each other, documents attach to every entry, and deadlines are worked out from the dates you enter."
                action={
                  can("secretarial", "create") && (
                    <div className="flex gap-2">
                      <Button variant="primary" onClick={() => setEditedId(null)}>
                        Add company
                      </Button>
                      <ImportBackupButton onClick={backupImport.chooseFile} />
                    </div>
                  )
                }
              />
            </QueryState>
          </ScreenBody>
        }
      >
        {(company) => (
          <>
            <PageActions>
              <div className="w-80 *:h-7.5! *:font-semibold narrow:w-60">
                <Select
                  aria-label="Company"
                  options={withCurrent(
                    companies.map(({ id, name }) => ({ value: id, label: name })),
                    company.id,
                    company.name,
                  )}
                  value={company.id}
                  onValueChange={showCompany}
                />
              </div>
              <Button onClick={() => setEditedId(company.id)}>
                {can("secretarial", "edit") ? "Edit company" : "View company"}
              </Button>
              {can("secretarial", "create") && <Button onClick={() => setEditedId(null)}>New company</Button>}
            </PageActions>
            <CompanyRegisters
              company={company}
              view={view}
              onSelectView={setView}
              onImport={backupImport.chooseFile}
            />
            {editedId === company.id && <CompanyDialog company={company} {...dialogProps} />}
          </>
        )}
      </OpenRecord>
      {editedId === null && <CompanyDialog {...dialogProps} />}
      {backupImport.dialog}
    </OpenRecordContext>
  );
}

interface CompanyRegistersProps {
  company: SecretarialCompany;
  view: string;
  onSelectView: (view: string) => void;
  onImport: () => void;
}

/** The registers of one company: their navigation, and the selected page. */
function CompanyRegisters({ company, view, onSelectView, onImport }: CompanyRegistersProps) {
  const query = useRegisterBook(company);
  const { data: book } = query;
  const findings = useFindings(book?.ctx);
  const pageRef = useFocusOnNavigation<HTMLDivElement>(view);

  function renderPage(loadedBook: RegisterBook): ReactNode {
    const tab = SECRETARIAL_TABS.find(({ key }) => key === view);
    if (!tab) {
      return (
        <QueryState query={{ ...query, data: findings }} noun="registers">
          {findings && (
            <OverviewPage
              company={company}
              book={loadedBook}
              {...findings}
              onSelectView={onSelectView}
              onImport={onImport}
            />
          )}
        </QueryState>
      );
    }
    if (tab.key === "draft:letterhead") return <LetterheadPage company={company} book={loadedBook} />;
    if (tab.key === "draft:resolutions") return <ResolutionsPage company={company} book={loadedBook} />;
    if (tab.key === "draft:lists") return <HoldersListPage company={company} book={loadedBook} />;
    const def = REGISTERS[tab.key as SecretarialRegister];
    if (def) {
      const pageProps = { company, tab, def, book: loadedBook };
      return tab.key === "meetings" ? (
        <MeetingsPage {...pageProps} />
      ) : (
        <RegisterPage {...pageProps} {...registerPanels(tab.key, loadedBook.ctx)} />
      );
    }
    if (tab.key === "captable") return <CapTablePage company={company} book={loadedBook} />;
    return <CertificatesPage company={company} book={loadedBook} />;
  }

  return (
    <div className="mt-3 grid min-h-0 flex-1 grid-cols-[224px_minmax(0,1fr)] grid-rows-[minmax(0,1fr)] border-faint border-t narrow:grid-cols-[176px_minmax(0,1fr)] short:mt-2">
      <RegisterNav view={view} ctx={book?.ctx} flags={findings?.flags} onSelectView={onSelectView} />
      <div ref={pageRef} tabIndex={-1} className="flex min-h-0 flex-col -outline-offset-2">
        {/* The key resets the search and the scroll position when the user opens another register. */}
        <ScreenBody key={`${company.id} ${view}`}>
          <OpenRecord
            record={book}
            noun="register"
            reason={query.error?.message}
            fallback={<QueryState query={query} noun="registers" />}
          >
            {renderPage}
          </OpenRecord>
        </ScreenBody>
      </div>
    </div>
  );
}
