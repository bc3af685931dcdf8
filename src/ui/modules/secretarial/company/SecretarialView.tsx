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
import { RegisterNav } from "./RegisterNav";
import { read, write } from "./remembered";
import { useBackupImport } from "./useBackupImport";

/** The statutory register books of the firm's companies, one company at a time. */
export function SecretarialView() {
  const { can } = usePermissions();
  const query = useSecretarialCompanies();
  const companies = query.data ?? [];
  const [companyId, setCompanyId] = useState(() => read("secretarial.company"));
  const [view, setView] = useState(() => read("secretarial.view") ?? "dash");
  /** Null for a new company. */
  const [editedId, setEditedId] = useState<string | null>();
  const selected = companies.find(({ id }) => id === companyId);
  // The first one takes the place of one that is gone, but not while something is typed there.
  const { hasUnsavedText, keepOpen } = useNestedForms();
  const surroundings = useMemo(() => ({ keepOpen }), [keepOpen]);
  if (!selected && companies.length > 0 && !hasUnsavedText) setCompanyId(companies[0].id);

  const isLoaded = query.data !== undefined;
  useEffect(() => {
    if (isLoaded) write("secretarial.company", selected?.id);
  }, [isLoaded, selected?.id]);
  useEffect(() => write("secretarial.view", view), [view]);

  function show(id: string | undefined) {
    setCompanyId(id);
    setView("dash");
  }
  const backup = useBackupImport(show);
  const dialog = {
    onSaved: show,
    onDeleted: () => show(undefined),
    onClose: () => setEditedId(undefined),
  };

  return (
    <OpenRecordContext value={surroundings}>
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
                      <ImportBackupButton onClick={backup.pick} />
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
                  onValueChange={show}
                />
              </div>
              <Button onClick={() => setEditedId(company.id)}>
                {can("secretarial", "edit") ? "Edit company" : "View company"}
              </Button>
              {can("secretarial", "create") && <Button onClick={() => setEditedId(null)}>New company</Button>}
            </PageActions>
            <CompanyBook company={company} view={view} onSelectView={setView} onImport={backup.pick} />
            {editedId === company.id && <CompanyDialog company={company} {...dialog} />}
          </>
        )}
      </OpenRecord>
      {editedId === null && <CompanyDialog {...dialog} />}
      {backup.dialog}
    </OpenRecordContext>
  );
}

interface CompanyBookProps {
  company: SecretarialCompany;
  view: string;
  onSelectView: (view: string) => void;
  onImport: () => void;
}

/** The pages of one company's book, beside their list. */
function CompanyBook({ company, view, onSelectView, onImport }: CompanyBookProps) {
  const query = useRegisterBook(company);
  const { data: book } = query;
  const findings = useFindings(book?.ctx);
  const page = useFocusOnNavigation<HTMLDivElement>(view);

  function pageOf(loaded: RegisterBook): ReactNode {
    const tab = SECRETARIAL_TABS.find(({ key }) => key === view);
    if (!tab) {
      return (
        <QueryState query={{ ...query, data: findings }} noun="registers">
          {findings && (
            <OverviewPage
              company={company}
              book={loaded}
              {...findings}
              onSelectView={onSelectView}
              onImport={onImport}
            />
          )}
        </QueryState>
      );
    }
    if (tab.key === "draft:letterhead") return <LetterheadPage company={company} book={loaded} />;
    if (tab.key === "draft:resolutions") return <ResolutionsPage company={company} book={loaded} />;
    if (tab.key === "draft:lists") return <HoldersListPage company={company} book={loaded} />;
    const def = REGISTERS[tab.key as SecretarialRegister];
    if (def) {
      const register = { company, tab, def, book: loaded };
      return tab.key === "meetings" ? (
        <MeetingsPage {...register} />
      ) : (
        <RegisterPage {...register} {...registerPanels(tab.key, loaded.ctx)} />
      );
    }
    if (tab.key === "captable") return <CapTablePage company={company} book={loaded} />;
    return <CertificatesPage company={company} book={loaded} />;
  }

  return (
    <div className="mt-3 grid min-h-0 flex-1 grid-cols-[224px_minmax(0,1fr)] grid-rows-[minmax(0,1fr)] border-faint border-t narrow:grid-cols-[176px_minmax(0,1fr)] short:mt-2">
      <RegisterNav view={view} ctx={book?.ctx} flags={findings?.flags} onSelectView={onSelectView} />
      <div ref={page} tabIndex={-1} className="flex min-h-0 flex-col -outline-offset-2">
        {/* Another register begins with an empty search, at its top. */}
        <ScreenBody key={`${company.id} ${view}`}>
          <OpenRecord
            record={book}
            noun="register"
            reason={query.error?.message}
            fallback={<QueryState query={query} noun="registers" />}
          >
            {pageOf}
          </OpenRecord>
        </ScreenBody>
      </div>
    </div>
  );
}
