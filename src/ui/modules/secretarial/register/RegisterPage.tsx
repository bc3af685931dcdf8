import { Download, Plus } from "lucide-react";
import { type ReactNode, useMemo, useState } from "react";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import type { SecretarialTab } from "@/rules/secretarial/catalogue";
import { cellText, sortEntries } from "@/rules/secretarial/common/evaluation";
import type { RegisterDef, RegisterEntry } from "@/rules/secretarial/common/model";
import { usePermissions } from "@/ui/data/authStore";
import { Button } from "@/ui/kit/Button";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { Icon } from "@/ui/kit/Icon";
import { DataTable } from "@/ui/kit/tables/DataTable";
import { useToday } from "@/ui/kit/useToday";
import { type RegisterBook, slug } from "@/ui/modules/secretarial/registerBook";
import { exportCsv, toCsv } from "@/ui/records/exports";
import { useSaving } from "@/ui/records/useSaving";
import { useSearchText } from "@/ui/records/useSearchText";
import { DeleteEntryDialog } from "./DeleteEntryDialog";
import { EntryDialog } from "./EntryDialog";
import { RegisterHeader } from "./RegisterHeader";
import { createRegisterColumns, type SavedEntry } from "./registerColumns";
import { registerCsv } from "./registerCsv";

export interface RegisterPageProps {
  company: SecretarialCompany;
  tab: SecretarialTab;
  def: RegisterDef;
  book: RegisterBook;
  /** Shown above the search field. */
  pre?: ReactNode;
  /** Shown below the entries. */
  post?: ReactNode;
  /** Returns whether an entry is shown, for pages with their own filters. */
  rowFilter?: (entry: RegisterEntry) => boolean;
}

/** The page of one register: a table of its entries, and the dialogs to add, change and delete them. */
export function RegisterPage({ company, tab, def, book, pre, post, rowFilter }: RegisterPageProps) {
  const { ctx } = book;
  const { can } = usePermissions();
  const today = useToday();
  const [search, setSearch] = useState("");
  const searchText = useSearchText(search, setSearch);
  /** The id of the entry in the open dialog. Null for a new entry. */
  const [openId, setOpenId] = useState<string | null>();
  const [deletedId, setDeletedId] = useState<string>();

  const entries = useMemo(() => sortEntries(def, ctx.all(def.key)) as readonly SavedEntry[], [def, ctx]);
  const rows = useMemo(() => {
    const normalizedSearch = search.trim().toLowerCase();
    const matchesSearch = (entry: SavedEntry) =>
      !normalizedSearch ||
      def.fields.some((field) => cellText(field, entry).toLowerCase().includes(normalizedSearch));
    return entries.filter((entry) => (!rowFilter || rowFilter(entry)) && matchesSearch(entry));
  }, [def, entries, rowFilter, search]);

  const csvExport = useSaving(
    () =>
      exportCsv(toCsv(registerCsv(def, rows, ctx, today)), `${slug(company.name)}-${slug(tab.title)}.csv`),
    { successMessage: (isSaved) => isSaved && "CSV exported", errorTitle: "Could not export" },
  );

  const [canEdit, canDelete] = [can("secretarial", "edit"), can("secretarial", "delete")];
  const columns = useMemo(
    () =>
      createRegisterColumns(def, rows, book, today, {
        openLabel: canEdit ? "Edit" : "View",
        onOpen: ({ id }) => setOpenId(id),
        onDelete: canDelete ? ({ id }) => setDeletedId(id) : undefined,
      }),
    [def, rows, book, today, canEdit, canDelete],
  );

  return (
    <>
      <RegisterHeader
        title={tab.title}
        actions={
          <>
            {can("secretarial", "export") && rows.length > 0 && (
              <Button disabled={csvExport.isSaving} onClick={() => csvExport.save()}>
                <Icon icon={Download} size={14} />
                Export CSV
              </Button>
            )}
            {can("secretarial", "create") && (
              <Button variant="primary" onClick={() => setOpenId(null)}>
                <Icon icon={Plus} size={14} />
                Add entry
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
      {pre}
      {entries.length > 0 && (
        <SearchField {...searchText} placeholder="Search entries" className="w-full shrink-0" />
      )}
      {rows.length > 0 ? (
        <DataTable
          filterKey={search}
          hidesUnneededPager
          rowHeight={40}
          columns={columns}
          data={rows}
          onRowClick={({ id }) => setOpenId(id)}
        />
      ) : (
        <p className="shrink-0 rounded-card border border-faint bg-card px-4 py-8 text-center text-faint shadow-card">
          {entries.length > 0
            ? "No entries match the selected filters."
            : `No entries in the ${tab.title.toLowerCase()} register yet.${
                can("secretarial", "create") ? " Use Add entry to record the first one." : ""
              }`}
        </p>
      )}
      {post}
      {openId !== undefined && (
        <EntryDialog
          key={openId}
          company={company}
          def={def}
          title={tab.title}
          book={book}
          recordId={openId ?? undefined}
          onClose={() => setOpenId(undefined)}
        />
      )}
      {deletedId && <DeleteEntryDialog recordId={deletedId} onClose={() => setDeletedId(undefined)} />}
    </>
  );
}
