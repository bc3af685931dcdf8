import { useState } from "react";
import { Button } from "@/ui/kit/Button";
import { Input } from "@/ui/kit/fields/Input";
import { useDraft } from "@/ui/navigation/useDraft";

interface AddNameProps {
  /** The list that it adds to: what was typed waits there. */
  place: string;
  /** "+ Add Department" */
  label: string;
  onAdd: (name: string) => void;
}

/** A button that becomes a text box when it is pressed. */
export function AddName({ place, label, onAdd }: AddNameProps) {
  const [name = "", setName] = useDraft<string>(`list ${place}`);
  const [isAdding, setIsAdding] = useState(name !== "");
  const close = () => {
    setName(undefined);
    setIsAdding(false);
  };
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
        if (!name.trim()) return;
        onAdd(name.trim());
        close();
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
