import { useState } from "react";
import { Button } from "@/ui/kit/Button";
import { Input } from "@/ui/kit/fields/Input";
import { getDraft, useDraft } from "@/ui/navigation/useDraft";

interface AddNameProps {
  /** The list that it adds to: what was typed waits there. */
  place: string;
  /** "+ Add Department" */
  label: string;
  /** Whether the box closes when nothing is added. */
  closesEmpty?: boolean;
  /** Answers whether it was saved. */
  onAdd: (name: string) => Promise<boolean>;
}

/** A button that becomes a text box when it is pressed. */
export function AddName({ place, label, closesEmpty, onAdd }: AddNameProps) {
  const draft = `list ${place}`;
  const [name = "", setName] = useDraft<string>(draft);
  const [isAdding, setIsAdding] = useState(name !== "");
  const close = () => {
    setName(undefined);
    setIsAdding(false);
  };
  async function add() {
    close();
    if ((await onAdd(name.trim())) || getDraft(draft) !== undefined) return;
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
        else if (closesEmpty) close();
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
