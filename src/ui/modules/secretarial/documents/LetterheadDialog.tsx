import { useMemo, useState } from "react";
import { LETTERHEAD_LAYOUTS, type LetterheadLayout } from "@/contract/constants/secretarialLetterheads";
import type { SecretarialCompany } from "@/contract/secretarialCompanies";
import type { SavedLetterhead } from "@/contract/secretarialLetterheads";
import { defaultBox } from "@/rules/secretarial/documents/letterheadGeometry";
import {
  letterheadData,
  resolveLetterhead,
  savedLetterheads,
} from "@/rules/secretarial/documents/letterheads";
import { readSecretarialCompany } from "@/ui/data/secretarial";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { Select } from "@/ui/kit/fields/Select";
import { Textarea } from "@/ui/kit/fields/Textarea";
import { useVersionedForm, type VersionedRecord } from "@/ui/modules/secretarial/register/useVersionedForm";
import type { RegisterBook } from "@/ui/modules/secretarial/registerBook";
import { EditDialog } from "@/ui/records/EditDialog";
import { useSaving } from "@/ui/records/useSaving";
import { DocPreview } from "./DocPreview";
import { decodeBase64, imageAspect } from "./images";
import { LetterheadImageField } from "./LetterheadImageField";
import { PageEditor } from "./PageEditor";

const LAYOUT_LABELS: Record<LetterheadLayout, string> = {
  center: "Centred",
  left: "Left-aligned",
  footer: "Address in footer",
};
const LAYOUTS = LETTERHEAD_LAYOUTS.map((value) => ({ value, label: LAYOUT_LABELS[value] }));

/** The optional lines of a letterhead, with the labels of their checkboxes. */
const SHOW_LABELS = {
  showFormer: "“Formerly known as” line",
  showCin: "CIN",
  showEmail: "Email",
  showMobile: "Mobile",
  showWebsite: "Website",
} as const;

const createBlankLetterhead = (): SavedLetterhead => ({
  id: crypto.randomUUID(),
  name: "",
  layout: "center",
  showFormer: true,
  showCin: true,
  showEmail: true,
  showMobile: true,
  showWebsite: true,
});

/** Returns an image's box. An image that the user hasn't positioned yet gets the default box. */
const useImageBoxOrDefault = (image: string | undefined, box: SavedLetterhead["headerBox"]) =>
  useMemo(
    () => image && (box ?? defaultBox(imageAspect(decodeBase64(image.slice(image.indexOf(",") + 1))))),
    [image, box],
  ) || undefined;

/** Finds a letterhead in a company's data. It has the company's version, because both are saved together. */
function findLetterhead(
  company: SecretarialCompany,
  id: string,
): (VersionedRecord & { company: SecretarialCompany }) | undefined {
  const letterhead = savedLetterheads(company.data).list.find((one) => one.id === id);
  return letterhead && { id, version: company.version, values: { ...letterhead }, company };
}

interface LetterheadDialogProps {
  book: RegisterBook;
  company: SecretarialCompany;
  /** The letterhead to edit. Undefined for a new one. */
  edited?: SavedLetterhead;
  /** The letterhead that is copied to create a new one. */
  copied?: SavedLetterhead;
  /** `company` is the version that the changes are based on. Without this function, the dialog is read-only. */
  onSave?: (letterhead: SavedLetterhead, company?: SecretarialCompany) => Promise<unknown>;
  onClose: () => void;
}

/** The dialog for a letterhead: its images, and the texts that replace those from the registers. */
export function LetterheadDialog({ company, book, edited, copied, onSave, onClose }: LetterheadDialogProps) {
  const { ctx } = book;
  const [newLetterhead] = useState(() =>
    copied ? { ...copied, id: crypto.randomUUID(), name: `${copied.name} (copy)` } : createBlankLetterhead(),
  );
  const form = useVersionedForm({
    dialogKey: `${company.id} letterhead ${copied?.id}`,
    record: edited && findLetterhead(company, edited.id),
    newRecordValues: { ...newLetterhead },
    findLatest: (id) => findLetterhead(company, id),
    readStored: async (id) => {
      const stored = findLetterhead(await readSecretarialCompany(company.id), id);
      if (!stored) throw new Error("A colleague has deleted this letterhead.");
      return stored;
    },
  });
  const letterhead = form.values as unknown as SavedLetterhead;
  const changeValues = (changes: Partial<SavedLetterhead>) => form.setValues({ ...letterhead, ...changes });

  const standard = useMemo(() => letterheadData(ctx), [ctx]);
  const resolvedLetterhead = useMemo(() => resolveLetterhead(ctx, undefined, letterhead), [ctx, letterhead]);
  const { headerImage, footerImage } = resolvedLetterhead;
  const headerBox = useImageBoxOrDefault(headerImage, letterhead.headerBox);
  const footerBox = useImageBoxOrDefault(footerImage, letterhead.footerBox);

  const [problem, setProblem] = useState("");
  const { save, isSaving } = useSaving(
    async () => {
      const name = letterhead.name.trim();
      setProblem(name ? "" : "Give the letterhead a name.");
      if (!name) return false;
      try {
        const newValues = { ...letterhead, name, headerBox, footerBox };
        if (!form.storedRecord) await onSave?.(newValues);
        else {
          await form.update(form.storedRecord, newValues, async (mergedValues, baseRecord) =>
            onSave?.(mergedValues as unknown as SavedLetterhead, baseRecord.company),
          );
        }
        return true;
      } catch (error) {
        form.showFieldErrors(error);
        setProblem((error instanceof Error && error.message) || "Could not save the letterhead.");
        return false;
      }
    },
    { errorTitle: "Could not save the letterhead.", close: (isSaved) => isSaved && onClose() },
  );

  /** While the input is empty, the letterhead shows the text from the registers, which is the `placeholder`. */
  const renderTextInput = (
    key: "nameLine" | "addressLabel" | "email" | "mobile" | "website",
    placeholder: string,
  ) => (
    <Input
      value={letterhead[key] ?? ""}
      placeholder={placeholder}
      onChange={({ target }) => changeValues({ [key]: target.value })}
    />
  );

  return (
    <EditDialog
      title={edited ? "Edit letterhead" : "Add letterhead"}
      subtitle="Saved for this company"
      width={1000}
      hasPanes
      form={form}
      onClose={onClose}
      onSave={onSave && (() => save())}
      isSaving={isSaving}
      saveLabel="Save letterhead"
      footerError={problem}
    >
      <div className="grid min-w-0 flex-1 grid-cols-12 content-start items-start gap-x-4 gap-y-3 overflow-y-auto px-6 py-4">
        <FormField
          label="Name"
          required
          error={form.fieldError("name")}
          hint="Shown in the letterhead picker, e.g. Corporate office – Mumbai."
          className="col-span-8"
        >
          <Input value={letterhead.name} onChange={({ target }) => changeValues({ name: target.value })} />
        </FormField>
        <FormField label="Layout" error={form.fieldError("layout")} className="col-span-4">
          <Select
            options={LAYOUTS}
            value={letterhead.layout}
            onValueChange={(layout) => changeValues({ layout: layout as LetterheadLayout })}
          />
        </FormField>
        <LetterheadImageField
          label="Header image"
          hint="Full-width banner at the top of every page — replaces the text header."
          sizeAdvice="; about 2000 × 300 px works well"
          image={headerImage}
          onChange={
            onSave && ((image) => changeValues({ headerImage: image, headerBox: undefined, logo: undefined }))
          }
        />
        <LetterheadImageField
          label="Footer image"
          hint="Full-width banner at the bottom of every page."
          image={footerImage}
          onChange={onSave && ((image) => changeValues({ footerImage: image, footerBox: undefined }))}
        />
        <FormField
          label="Company name line"
          error={form.fieldError("nameLine")}
          hint={`Leave empty to follow the MoA (now “${standard.name}”).`}
          className="col-span-12"
        >
          {renderTextInput("nameLine", standard.name)}
        </FormField>
        <FormField label="Address label" error={form.fieldError("addressLabel")} className="col-span-4">
          {renderTextInput("addressLabel", letterhead.address?.trim() ? "Office" : "Regd Office")}
        </FormField>
        <FormField
          label="Address"
          error={form.fieldError("address")}
          hint="Leave empty to follow the registered office."
          className="col-span-8"
        >
          <Textarea
            rows={2}
            value={letterhead.address ?? ""}
            placeholder={standard.address}
            onChange={({ target }) => changeValues({ address: target.value })}
          />
        </FormField>
        <FormField label="Email" error={form.fieldError("email")} className="col-span-5">
          {renderTextInput("email", standard.email)}
        </FormField>
        <FormField label="Mobile" error={form.fieldError("mobile")} className="col-span-3">
          {renderTextInput("mobile", standard.mobile)}
        </FormField>
        <FormField label="Website" error={form.fieldError("website")} className="col-span-4">
          {renderTextInput("website", standard.website)}
        </FormField>
        <div className="col-span-12 flex flex-wrap gap-x-5">
          {Object.entries(SHOW_LABELS).map(([key, label]) => (
            <FormField key={key} isLabelAfter label={label}>
              <Checkbox
                checked={letterhead[key as keyof typeof SHOW_LABELS]}
                onCheckedChange={(isShown) => changeValues({ [key]: isShown })}
              />
            </FormField>
          ))}
        </div>
      </div>
      <section
        aria-label="Preview"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
        tabIndex={0}
        className="w-97 shrink-0 overflow-y-auto border-faint border-l bg-tint pt-3 pr-3 pb-4 pl-6 text-small text-subtle -outline-offset-2 [scrollbar-gutter:stable]"
      >
        {headerBox || footerBox ? (
          <>
            <p>Page — drag to position</p>
            <PageEditor
              header={
                headerImage && headerBox
                  ? { src: headerImage, box: headerBox, onChange: (box) => changeValues({ headerBox: box }) }
                  : undefined
              }
              footer={
                footerImage && footerBox
                  ? { src: footerImage, box: footerBox, onChange: (box) => changeValues({ footerBox: box }) }
                  : undefined
              }
              disabled={!onSave}
            />
          </>
        ) : (
          <>
            <p>Preview</p>
            <DocPreview lh={resolvedLetterhead} className="my-2 min-h-65" />
            <p>Upload a header or footer image to place it on the page by drag and drop.</p>
          </>
        )}
      </section>
    </EditDialog>
  );
}
