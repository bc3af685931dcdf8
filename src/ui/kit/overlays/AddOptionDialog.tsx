import { type KeyboardEvent, useState } from "react";
import { Button } from "@/ui/kit/Button";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import type { AddNewOption, SelectOption } from "@/ui/kit/fields/selectOptions";
import { capitalized } from "@/ui/kit/words";
import { Dialog } from "./Dialog";

interface AddOptionDialogProps {
  onClose: () => void;
  addNew: AddNewOption;
  /** What the select offers already. */
  existing: readonly SelectOption[];
  /** Called with the value to choose, also when the user has closed the dialog meanwhile. */
  onAdded: (value: string) => void;
}

/** Adds one of the firm's own choices without leaving the form. */
export function AddOptionDialog({ onClose, addNew, existing, onAdded }: AddOptionDialogProps) {
  const [name, setName] = useState("");
  const [error, setError] = useState("");
  const [saving, setSaving] = useState(false);
  const noun = capitalized(addNew.label);
  const trimmed = name.trim();
  const canSave = trimmed !== "" && !saving;

  function finish(value: string) {
    onAdded(value);
    onClose();
  }

  async function save() {
    const same = existing.find(({ label }) => label.toLowerCase() === trimmed.toLowerCase());
    if (same) return finish(same.value);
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
      title={`Add New ${noun}`}
      subtitle="Also added to Settings → Master Data, so it's offered everywhere."
      width={420}
      holdsInput={trimmed !== ""}
      footer={
        <>
          <Button size="sm" onClick={onClose}>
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
