import { useState } from "react";
import { Input } from "@/ui/kit/fields/Input";

interface DayFieldProps {
  day: string;
  onChange: (day: string) => void;
}

/** There is always a day: while the field is empty or half typed, it is the last one. */
export function DayField({ day, onChange }: DayFieldProps) {
  const [typed, setTyped] = useState<string>();
  return (
    <div className="w-37.5">
      <Input
        type="date"
        aria-label="Attendance date"
        value={typed ?? day}
        onChange={({ target }) => {
          setTyped(target.value);
          if (target.value && target.validity.valid) onChange(target.value);
        }}
        onBlur={() => setTyped(undefined)}
      />
    </div>
  );
}
