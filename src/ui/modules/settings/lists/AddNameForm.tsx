import { useState } from "react";
import { Button } from "@/ui/kit/Button";
import { Input } from "@/ui/kit/fields/Input";
import { getDraft, useDraft } from "@/ui/navigation/useDraft";

interface AddNameFormProps {
  /** The title of the list. Unsaved text is stored under this title. */
  listTitle: string;
  /** The button's label, such as "+ Add Department". */
  label: string;
  /** Whether the text field closes if the user submits it empty. */
  closesIfEmpty?: boolean;
  /** Returns whether the name was saved. */
  onAdd: (name: string) => Promise<boolean>;
}

/** A button that is replaced by a text field when the user clicks it. */
export function AddNameForm({ listTitle, label, closesIfEmpty, onAdd }: AddNameFormProps) {
  const draftKey = `list ${listTitle}`;
  const [name = "", setName] = useDraft<string>(draftKey);
  const [isAdding, setIsAdding] = useState(name !== "");
  const close = () => {
    setName(undefined);
    setIsAdding(false);
  };
  async function add() {
    close();
    if ((await onAdd(name.trim())) || getDraft(draftKey) !== undefined) return;
    // Saving has failed, so the text field opens again with the name.
    setName(name);
    setIsAdding(true);
  }
  if (!isAdding) {
    return (
      <Button variant="primary" onClick={() => setIsAdding(true)}>
        {label}
      </Button>
    );
  }
  return (
    <form
      className="flex items-center gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        if (name.trim()) add();
        else if (closesIfEmpty) close();
      }}
    >
      <Input
        autoFocus
        aria-label="Name"
        placeholder="Name"
        value={name}
        onChange={(event) => setName(event.target.value)}
        onKeyDown={(event) => event.key === "Escape" && close()}
      />
      <Button variant="primary" type="submit">
        Add
      </Button>
    </form>
  );
}
