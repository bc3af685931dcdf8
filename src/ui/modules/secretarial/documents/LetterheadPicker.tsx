import { STANDARD_LETTERHEAD } from "@/rules/secretarial/documents/letterheads";
import { LabelledSelect } from "./LabelledSelect";
import type { LetterheadChoice } from "./useLetterheadChoice";

/** The select for the letterhead of a page's documents. */
export function LetterheadPicker({ id, setId, list, defaultId }: LetterheadChoice) {
  const letterheads = [{ id: STANDARD_LETTERHEAD, name: "Standard (from registers)" }, ...list];
  return (
    <LabelledSelect
      label="Letterhead"
      className="w-65 min-w-0"
      options={letterheads.map((letterhead) => ({
        value: letterhead.id,
        label: letterhead.name + (letterhead.id === defaultId ? " · default" : ""),
      }))}
      value={id}
      onValueChange={setId}
    />
  );
}
