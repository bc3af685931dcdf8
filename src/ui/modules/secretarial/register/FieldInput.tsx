import { optionsOf } from "@/rules/secretarial/common/evaluation";
import type { RegisterEntry, RegisterField, RulesContext } from "@/rules/secretarial/common/model";
import { str, str0 } from "@/rules/secretarial/common/textAndNumbers";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { Select } from "@/ui/kit/fields/Select";
import { optionsFromNames } from "@/ui/kit/fields/selectOptions";
import { Textarea } from "@/ui/kit/fields/Textarea";

interface FieldInputProps {
  field: RegisterField;
  draft: RegisterEntry;
  ctx: RulesContext;
  onChange: (key: string, value: string) => void;
  error?: string;
  required?: boolean;
  /** Whether the value was filled in automatically, and the user hasn't changed it since. */
  isAutoFilled?: boolean;
}

/** The input for a field of a register or of a company, with its label. */
export function FieldInput({ field, draft, ctx, onChange, error, required, isAutoFilled }: FieldInputProps) {
  const { k, l, t, hint, wide } = field;
  return (
    <FormField
      label={l}
      required={required}
      error={error}
      hint={[isAutoFilled && "Auto-filled", hint].filter(Boolean).join(" · ")}
      htmlFor={`sf_${k}`}
      className={wide || t === "textarea" ? "col-span-2" : undefined}
    >
      <Control
        {...{ field, draft, ctx, required }}
        value={str0(draft[k])}
        onChange={(value) => onChange(k, value)}
      />
    </FormField>
  );
}

interface ControlProps extends Pick<FieldInputProps, "field" | "draft" | "ctx" | "required"> {
  value: string;
  onChange: (value: string) => void;
}

const INPUT_TYPES: Partial<Record<RegisterField["t"], string>> = { date: "date", number: "number" };

function Control({ field, draft, ctx, value, onChange, required }: ControlProps) {
  const { k, t, list, mono, max } = field;
  if (t === "textarea") {
    return <Textarea value={value} maxLength={max} onChange={({ target }) => onChange(target.value)} />;
  }
  if (t === "select" || t === "yesno") {
    const options = optionsFromNames([...new Set(optionsOf(field, draft, ctx))]);
    // This label must not begin with "N", so that the key N always selects "No".
    const emptyOption = { value: "", label: t === "yesno" ? "Unanswered" : "None" };
    return (
      <Select
        placeholder="Select"
        options={str(value) && !required ? [emptyOption, ...options] : options}
        // Stored values can have spaces around them, which the options don't have.
        value={str(value)}
        onValueChange={onChange}
      />
    );
  }
  const isNumber = t === "number" || t === "money";
  const suggestions = [...new Set(list?.(draft, ctx).map(str0))].filter(Boolean);
  return (
    <>
      <Input
        type={INPUT_TYPES[t] ?? "text"}
        {...(t === "number" && { min: 0 })}
        inputMode={t === "money" ? "decimal" : undefined}
        mono={mono || isNumber || t === "date"}
        maxLength={max}
        autoComplete="off"
        list={suggestions.length > 0 ? `sf_${k}_list` : undefined}
        // Old entries can contain a number such as "1,000". With its comma, the input would be empty.
        value={t === "number" ? value.replaceAll(",", "") : value}
        onChange={({ target }) => onChange(target.value)}
      />
      {suggestions.length > 0 && (
        <datalist id={`sf_${k}_list`}>
          {suggestions.map((suggestion) => (
            <option key={suggestion} value={suggestion} />
          ))}
        </datalist>
      )}
    </>
  );
}
