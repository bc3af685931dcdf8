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
  /** The value follows from others, and nobody has changed it since. */
  autoFilled?: boolean;
}

/** Any field of a register or of the company, as its definition describes it. */
export function FieldInput({ field, draft, ctx, onChange, error, required, autoFilled }: FieldInputProps) {
  const { k, l, t, hint, wide } = field;
  return (
    <FormField
      label={l}
      required={required}
      error={error}
      hint={[autoFilled && "Auto-filled", hint].filter(Boolean).join(" · ")}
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
    // Not "Not answered": whoever presses N on a "No" would take it back.
    const none = { value: "", label: t === "yesno" ? "Unanswered" : "None" };
    return (
      <Select
        placeholder="Select"
        options={str(value) && !required ? [none, ...options] : options}
        // What is stored may have blanks around it, which no option has.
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
        // Such a field shows nothing at all for "1,000", as older registers have it.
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
