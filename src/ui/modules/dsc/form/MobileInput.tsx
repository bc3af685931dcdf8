import { Input } from "@/ui/kit/fields/Input";
import { formatMobile } from "@/ui/kit/text";

interface MobileInputProps {
  value: string;
  onChange: (mobile: string) => void;
}

/** A field for a mobile number. It shows the country code +91, unless the number has another one. */
export function MobileInput({ value, onChange }: MobileInputProps) {
  const displayedNumber = formatMobile(value).replace(/^\+91 ?/, "");
  const hasForeignCode = displayedNumber.startsWith("+");
  return (
    <div className="relative">
      {!hasForeignCode && (
        <span className="pointer-events-none absolute top-2 left-2.75 text-subtle">IN +91</span>
      )}
      <Input
        type="tel"
        placeholder="10-digit mobile"
        className={hasForeignCode ? undefined : "pl-14.5"}
        value={displayedNumber}
        onChange={(event) => onChange(event.target.value)}
      />
    </div>
  );
}
