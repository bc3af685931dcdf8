import { use } from "react";
import type { TemplateFieldType } from "@/contract/constants/secretarialTemplates";
import type { TemplateField } from "@/contract/secretarialTemplates";
import { ReadOnlyContext } from "@/ui/kit/fields/field";
import { Input } from "@/ui/kit/fields/Input";
import { Select } from "@/ui/kit/fields/Select";
import { useTypedText } from "@/ui/kit/fields/useTypedText";

const TYPES: Record<TemplateFieldType, string> = {
  text: "Text",
  textarea: "Long text",
  date: "Date",
  number: "Number",
  select: "List of options",
};
const TYPE_OPTIONS = Object.entries(TYPES).map(([value, label]) => ({ value, label }));

const parseOptions = (text: string) =>
  text
    .split(",")
    .map((option) => option.trim())
    .filter(Boolean);
const joinOptions = (options: readonly string[]) => options.join(", ");

interface TemplateFieldEditorProps {
  field: TemplateField;
  onChange: (field: TemplateField) => void;
}

/** The label, type and options of the field for a template's placeholder. */
export function TemplateFieldEditor({ field, onChange }: TemplateFieldEditorProps) {
  const { k, l, t, o = [] } = field;
  const options = useTypedText(joinOptions(o), String, (text) => joinOptions(parseOptions(text)));
  return (
    <fieldset
      disabled={use(ReadOnlyContext)}
      className="grid grid-cols-[minmax(0,1fr)_124px] gap-1 not-last:mb-3 **:[input,button]:h-7.5! **:[input,button]:text-small"
    >
      <legend className="mb-1 font-medium font-mono text-[11.5px] text-primary tracking-[-0.02em]">
        {`{{${k}}}`}
      </legend>
      <Input
        aria-label="Label"
        value={l}
        onChange={({ target }) => onChange({ ...field, l: target.value })}
      />
      <Select
        aria-label="Type"
        options={TYPE_OPTIONS}
        value={t}
        onValueChange={(next) => onChange({ ...field, t: next as TemplateFieldType })}
      />
      {t === "select" && (
        <Input
          aria-label="Options"
          className="col-span-2"
          placeholder="Options, separated by commas"
          value={options.text}
          onChange={({ target }) => {
            options.setTyped(target.value);
            onChange({ ...field, o: parseOptions(target.value) });
          }}
        />
      )}
    </fieldset>
  );
}
