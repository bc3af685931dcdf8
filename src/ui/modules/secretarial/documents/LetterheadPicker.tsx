import { useId } from "react";
import { STANDARD_LETTERHEAD } from "@/rules/secretarial/documents/letterheads";
import { FieldContext } from "@/ui/kit/fields/field";
import { Select } from "@/ui/kit/fields/Select";
import type { LetterheadChoice } from "./useLetterheadChoice";

/** Chooses the letterhead of a screen's documents. */
export function LetterheadPicker({ id, setId, list, defaultId }: LetterheadChoice) {
  const fieldId = useId();
  const letterheads = [{ id: STANDARD_LETTERHEAD, name: "Standard (from registers)" }, ...list];
  return (
    <div className="flex min-w-0 items-center gap-2">
      <label htmlFor={fieldId} className="font-medium text-secondary text-small">
        Letterhead
      </label>
      <div className="w-65 min-w-0 *:h-7.5! *:font-semibold">
        <FieldContext value={{ id: fieldId }}>
          <Select
            options={letterheads.map((letterhead) => ({
              value: letterhead.id,
              label: letterhead.name + (letterhead.id === defaultId ? " · default" : ""),
            }))}
            value={id}
            onValueChange={setId}
          />
        </FieldContext>
      </div>
    </div>
  );
}
