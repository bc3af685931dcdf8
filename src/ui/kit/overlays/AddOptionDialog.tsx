import { type KeyboardEvent, useState } from "react";
import { Button } from "@/ui/kit/Button";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import type { AddNewOption, SelectOption } from "@/ui/kit/fields/selectOptions";
import { capitalize } from "@/ui/kit/text";
import { Dialog } from "./Dialog";

interface AddOptionDialogProps {
  onClose: () => void;
  addNew: AddNewOption;
  existingOptions: readonly SelectOption[];
  /** Called with the value to select. */
  onAdded: (value: string) => void;
}

/** Adds an option to the firm's master data, so that the user doesn't have to leave the form. */
export function AddOptionDialog({ onClose, addNew, existingOptions, onAdded }: AddOptionDialogProps) {
  const [name, setName] = useState("");
  const [error, setError] = useState("");
  const [saving, setSaving] = useState(false);
  const noun = capitalize(addNew.label);
  const trimmed = name.trim();
  const canSave = trimmed !== "" && !saving;

  function finish(value: string) {
    onAdded(value);
    onClose();
  }

  async function save() {
    const existingOption = existingOptions.find(({ label }) => label.toLowerCase() === trimmed.toLowerCase());
    if (existingOption) return finish(existingOption.value);
    setError("");
    setSaving(true);
    try {
      await addNew.onAdd(trimmed);
      finish(trimmed);
    } catch (failure) {
      setError((failure instanceof Error && failure.message) || `Could not add ${addNew.label}.`);
    } finally {
      setSaving(false);
    }
  }

  function saveOnEnter(event: KeyboardEvent) {
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    event.preventDefault();
    if (canSave) save();
  }

  return (
    <Dialog
      onClose={onClose}
      isSaving={saving}
      title={`Add New ${noun}`}
      subtitle="Also added to Settings → Master Data, so it's offered everywhere."
      width={420}
      hasUnsavedInput={trimmed !== ""}
      footer={
        <>
          <Button size="sm" disabled={saving} onClick={onClose}>
            Cancel
          </Button>
          <Button size="sm" variant="primary" disabled={!canSave} onClick={save}>
            {saving ? "Saving…" : "Save"}
          </Button>
        </>
      }
    >
      <FormField label={`${noun} Name`} error={error}>
        <Input value={name} onChange={(event) => setName(event.target.value)} onKeyDown={saveOnEnter} />
      </FormField>
    </Dialog>
  );
}
