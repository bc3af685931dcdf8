import type { RulesContext } from "@/rules/secretarial/common/model";
import { type DraftField, type DraftValues, draftOptions } from "@/rules/secretarial/documents/drafts";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Textarea } from "@/ui/kit/fields/Textarea";

interface DraftFieldInputProps {
  field: DraftField;
  values: DraftValues;
  ctx: RulesContext;
  onChange: (key: string, value: string) => void;
  /** Whether the field is required, and was empty when the user tried to download the document. */
  isMissing?: boolean;
}

/** The input for a field of a document's form, with its label. */
export function DraftFieldInput({ field, values, ctx, onChange, isMissing }: DraftFieldInputProps) {
  const { k, l, t, lab, hint, wide } = field;
  return (
    <FormField
      label={lab?.(values) ?? l}
      error={isMissing ? "Required" : undefined}
      hint={hint}
      htmlFor={`df_${k}`}
      className={wide || t === "textarea" ? "col-span-2" : undefined}
    >
      <Control {...{ field, values, ctx }} onChange={(value) => onChange(k, value)} />
    </FormField>
  );
}

interface ControlProps extends Pick<DraftFieldInputProps, "field" | "values" | "ctx"> {
  onChange: (value: string) => void;
}

function Control({ field, values, ctx, onChange }: ControlProps) {
  const { k, t, ro, mono, list } = field;
  const value = values[k] ?? "";
  if (t === "textarea") {
    return <Textarea rows={2} value={value} onChange={({ target }) => onChange(target.value)} />;
  }
  if (t === "select") {
    return (
      <Select
        placeholder="Select"
        options={optionsFromNames(draftOptions(field, values, ctx), value)}
        value={value}
        onValueChange={onChange}
      />
    );
  }
  const suggestions = [...new Set(list?.(ctx))];
  return (
    <>
      <Input
        type={t}
        mono={mono || t !== "text"}
        readOnly={ro}
        className={ro ? "bg-header!" : undefined}
        autoComplete="off"
        list={suggestions.length > 0 ? `df_${k}_list` : undefined}
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
      {suggestions.length > 0 && (
        <datalist id={`df_${k}_list`}>
          {suggestions.map((suggestion) => (
            <option key={suggestion} value={suggestion} />
          ))}
        </datalist>
      )}
    </>
  );
}
