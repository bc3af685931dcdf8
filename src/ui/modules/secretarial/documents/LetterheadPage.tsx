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

/** What is open over the page. A new letterhead may begin as a copy. */
type Opened = { editedId: string } | { copied?: SavedLetterhead } | undefined;

interface LetterheadPageProps {
  company: SecretarialCompany;
  book: RegisterBook;
}

/** A company's letterheads: how each reads on a day, and which one its documents begin with. */
export function LetterheadPage({ company, book }: LetterheadPageProps) {
  const { can } = usePermissions();
  const canWrite = can("secretarial", "edit");
  const today = useToday();
  const [asOf, setAsOf] = useStateWithDefault(today);
  const choice = useLetterheadChoice(company, book, asOf);
  const { id, setId, lh, list, defaultId } = choice;
  const chosen = list.find((letterhead) => letterhead.id === id);
  const [opened, setOpened] = useState<Opened>();
  /** The one that is asked about: the page may turn to another when a colleague is faster. */
  const [deleted, setDeleted] = useState<SavedLetterhead>();

  const { download, isBuilding } = useDocumentDownload();
  function save(kind: FileKind) {
    const onDay = asOf === today ? "" : `-${asOf}`;
    const name = `${slug(chosen?.name ?? lh.name)}-letterhead${onDay}`;
    download({ kind, blocks: [], letterhead: lh, name });
  }

  const write = useSaveLetterheads(company);
  const makeDefault = useSaving(() => write(({ list }) => ({ list, defaultId: id })), {
    successMessage: "Default letterhead set",
    errorTitle: "Could not save",
  });
  const remove = useSaving(
    () =>
      write(({ list, defaultId }) => ({
        list: list.filter((letterhead) => letterhead.id !== deleted?.id),
        defaultId,
      })),
    { successMessage: "Letterhead deleted", errorTitle: "Could not save" },
  );
  async function keep(saved: SavedLetterhead, seen?: SecretarialCompany) {
    const isThere = list.some((letterhead) => letterhead.id === saved.id);
    await write(({ list, defaultId }) => {
      const place = list.findIndex((letterhead) => letterhead.id === saved.id);
      return { list: place < 0 ? [...list, saved] : list.with(place, saved), defaultId };
    }, seen);
    setId(saved.id);
    const title = isThere ? "Letterhead saved" : "Letterhead added";
    useToastStore.getState().push({ title, tone: "success" });
  }

  const dialog = { company, book, onSave: canWrite ? keep : undefined, onClose: () => setOpened(undefined) };
  const missing = chosen ? [] : lh.missing;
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
                <Button disabled={isBuilding} onClick={() => save("pdf")}>
                  Download PDF
                </Button>
                <Button disabled={isBuilding} onClick={() => save("docx")}>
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
            <Button variant="primary" onClick={() => setOpened({})}>
              Add letterhead
            </Button>
          )}
          {chosen && (
            <Button onClick={() => setOpened({ editedId: chosen.id })}>{canWrite ? "Edit" : "View"}</Button>
          )}
          {chosen && canWrite && <Button onClick={() => setOpened({ copied: chosen })}>Duplicate</Button>}
          {chosen && canWrite && can("secretarial", "delete") && (
            <Button variant="quietDanger" onClick={() => setDeleted(chosen)}>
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
      {opened && "editedId" in opened ? (
        <OpenRecord record={list.find((letterhead) => letterhead.id === opened.editedId)} noun="letterhead">
          {(letterhead) => <LetterheadDialog {...dialog} edited={letterhead} />}
        </OpenRecord>
      ) : (
        opened && <LetterheadDialog {...dialog} copied={opened.copied} />
      )}
      {deleted && (
        <ConfirmDialog
          tone="danger"
          title="Delete letterhead?"
          description={`Delete "${deleted.name}" for this company. Documents already downloaded are not affected.`}
          confirmLabel="Delete letterhead"
          onConfirm={async () => {
            await remove.save();
            setId(STANDARD_LETTERHEAD);
          }}
          onClose={() => setDeleted(undefined)}
        />
      )}
    </>
  );
}
