import { Input } from "@/ui/kit/fields/Input";
import { formatMobile } from "@/ui/kit/text";

interface MobileInputProps {
  value: string;
  onChange: (mobile: string) => void;
}

/** A mobile number behind the country code that it has unless it brings another. */
export function MobileInput({ value, onChange }: MobileInputProps) {
  const shown = formatMobile(value).replace(/^\+91 ?/, "");
  const isForeign = shown.startsWith("+");
  return (
    <div className="relative">
      {!isForeign && <span className="pointer-events-none absolute top-2 left-2.75 text-subtle">IN +91</span>}
      <Input
        type="tel"
        placeholder="10-digit mobile"
        className={isForeign ? undefined : "pl-14.5"}
        value={shown}
        onChange={(event) => onChange(event.target.value)}
      />
    </div>
  );
}
