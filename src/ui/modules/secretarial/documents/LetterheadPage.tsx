import { useState } from "react";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import type { SavedLetterhead } from "@/contract/secretarialLetterheads";
import { fmtD } from "@/rules/secretarial/common/dates";
import { STANDARD_LETTERHEAD } from "@/rules/secretarial/documents/letterheads";
import { usePermissions } from "@/ui/data/authStore";
import { Button } from "@/ui/kit/Button";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { useToday } from "@/ui/kit/useToday";
import { AsOnDateInput } from "@/ui/modules/secretarial/panels/AsOnDateInput";
import { RegisterHeader } from "@/ui/modules/secretarial/register/RegisterHeader";
import { type RegisterBook, slug } from "@/ui/modules/secretarial/registerBook";
import { useStateWithDefault } from "@/ui/navigation/useStateWithDefault";
import { OpenRecord } from "@/ui/records/OpenRecord";
import { useSaving } from "@/ui/records/useSaving";
import { DocPreview } from "./DocPreview";
import { LetterheadDialog } from "./LetterheadDialog";
import { LetterheadPicker } from "./LetterheadPicker";
import { type FileKind, useDocumentDownload } from "./useDocumentDownload";
import { useLetterheadChoice } from "./useLetterheadChoice";
import { useSaveLetterheads } from "./useSaveLetterheads";

/** The open dialog: for an existing letterhead, or for a new one, which may be a copy. */
type OpenDialog = { editedId: string } | { copied?: SavedLetterhead } | undefined;

interface LetterheadPageProps {
  company: SecretarialCompany;
  book: RegisterBook;
}

/** The page with a company's letterheads. It shows the selected one with its contents on a date. */
export function LetterheadPage({ company, book }: LetterheadPageProps) {
  const { can } = usePermissions();
  const canWrite = can("secretarial", "edit");
  const today = useToday();
  const [asOf, setAsOf] = useStateWithDefault(today);
  const choice = useLetterheadChoice(company, book, asOf);
  const { id, setId, lh, list, defaultId } = choice;
  const selectedLetterhead = list.find((letterhead) => letterhead.id === id);
  const [openDialog, setOpenDialog] = useState<OpenDialog>();
  /**
   * The letterhead in the dialog that confirms its deletion. Another one is selected if another user deletes it first.
   */
  const [deletedLetterhead, setDeletedLetterhead] = useState<SavedLetterhead>();

  const { download, isBuilding } = useDocumentDownload();
  function downloadFile(kind: FileKind) {
    const dateSuffix = asOf === today ? "" : `-${asOf}`;
    const name = `${slug(selectedLetterhead?.name ?? lh.name)}-letterhead${dateSuffix}`;
    download({ kind, blocks: [], letterhead: lh, name });
  }

  const changeLetterheads = useSaveLetterheads(company);
  const makeDefault = useSaving(() => changeLetterheads(({ list }) => ({ list, defaultId: id })), {
    successMessage: "Default letterhead set",
    errorTitle: "Could not save",
  });
  const deletion = useSaving(
    () =>
      changeLetterheads(({ list, defaultId }) => ({
        list: list.filter((letterhead) => letterhead.id !== deletedLetterhead?.id),
        defaultId,
      })),
    { successMessage: "Letterhead deleted", errorTitle: "Could not save" },
  );
  async function saveLetterhead(saved: SavedLetterhead, baseCompany?: SecretarialCompany) {
    const isExisting = list.some((letterhead) => letterhead.id === saved.id);
    await changeLetterheads(({ list, defaultId }) => {
      const index = list.findIndex((letterhead) => letterhead.id === saved.id);
      return { list: index < 0 ? [...list, saved] : list.with(index, saved), defaultId };
    }, baseCompany);
    setId(saved.id);
    const title = isExisting ? "Letterhead saved" : "Letterhead added";
    useToastStore.getState().push({ title, tone: "success" });
  }

  const dialogProps = {
    company,
    book,
    onSave: canWrite ? saveLetterhead : undefined,
    onClose: () => setOpenDialog(undefined),
  };
  const missing = selectedLetterhead ? [] : lh.missing;
  const [them, appear] = missing.length > 1 ? ["them", "they appear"] : ["it", "it appears"];

  return (
    <>
      <RegisterHeader
        title="Letterhead"
        actions={
          <>
            <AsOnDateInput date={asOf} onChange={setAsOf} />
            {can("secretarial", "export") && (
              <>
                <Button disabled={isBuilding} onClick={() => downloadFile("pdf")}>
                  Download PDF
                </Button>
                <Button disabled={isBuilding} onClick={() => downloadFile("docx")}>
                  Download Word
                </Button>
              </>
            )}
          </>
        }
      >
        {company.name}
      </RegisterHeader>
      <div className="grid min-h-0 flex-1 grid-cols-[800px_minmax(0,1fr)] grid-rows-[auto_minmax(260px,1fr)] gap-y-3 text-small text-subtle narrow:flex narrow:flex-none narrow:flex-col">
        <div className="flex flex-wrap items-center gap-2">
          <LetterheadPicker {...choice} />
          {canWrite && (
            <Button variant="primary" onClick={() => setOpenDialog({})}>
              Add letterhead
            </Button>
          )}
          {selectedLetterhead && (
            <Button onClick={() => setOpenDialog({ editedId: selectedLetterhead.id })}>
              {canWrite ? "Edit" : "View"}
            </Button>
          )}
          {selectedLetterhead && canWrite && (
            <Button onClick={() => setOpenDialog({ copied: selectedLetterhead })}>Duplicate</Button>
          )}
          {selectedLetterhead && canWrite && can("secretarial", "delete") && (
            <Button variant="quietDanger" onClick={() => setDeletedLetterhead(selectedLetterhead)}>
              Delete
            </Button>
          )}
          {canWrite && id !== defaultId && (
            <Button disabled={makeDefault.isSaving} onClick={() => makeDefault.save()}>
              Set as default
            </Button>
          )}
        </div>
        <p className="self-center narrow:self-start">
          The default is preselected in Resolutions, Lists of holders and the Cap table.
        </p>
        <DocPreview lh={lh} className="max-w-190 narrow:min-h-120" />
        <div className="grid content-start gap-3 leading-4.5">
          {missing.length > 0 && (
            <p className="text-danger">
              {`Not yet entered: ${missing.join(", ")}. Add ${them} under Edit company so ${appear} on the letterhead.`}
            </p>
          )}
          <p>
            {lh.former
              ? `The former name is shown because the company's name was changed on ${fmtD(lh.formerDate)}, within 2 years before ${fmtD(lh.on)}.`
              : "A 'Formerly known as' line appears for 2 years after a change of name. Record the change in the MoA tab (Amendment, Change of name) with the previous name."}
            {` The standard letterhead's name, former name and registered office are as on ${fmtD(lh.on)}, from the MoA and Registered office tabs. A saved letterhead follows the same values for any line left empty, and uses its own text, logo and layout for the rest.`}
          </p>
        </div>
      </div>
      {openDialog && "editedId" in openDialog ? (
        <OpenRecord
          record={list.find((letterhead) => letterhead.id === openDialog.editedId)}
          noun="letterhead"
        >
          {(letterhead) => <LetterheadDialog {...dialogProps} edited={letterhead} />}
        </OpenRecord>
      ) : (
        openDialog && <LetterheadDialog {...dialogProps} copied={openDialog.copied} />
      )}
      {deletedLetterhead && (
        <ConfirmDialog
          tone="danger"
          title="Delete letterhead?"
          description={`Delete "${deletedLetterhead.name}" for this company. Documents already downloaded are not affected.`}
          confirmLabel="Delete letterhead"
          onConfirm={async () => {
            await deletion.save();
            setId(STANDARD_LETTERHEAD);
          }}
          onClose={() => setDeletedLetterhead(undefined)}
        />
      )}
    </>
  );
}
