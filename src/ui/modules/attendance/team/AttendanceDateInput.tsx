import { useState } from "react";
import { Input } from "@/ui/kit/fields/Input";

interface AttendanceDateInputProps {
  date: string;
  onChange: (day: string) => void;
}

/** While the field is empty or incomplete, the last valid date stays selected. */
export function AttendanceDateInput({ date, onChange }: AttendanceDateInputProps) {
  const [typedDate, setTypedDate] = useState<string>();
  return (
    <div className="w-37.5">
      <Input
        type="date"
        aria-label="Attendance date"
        value={typedDate ?? date}
        onChange={({ target }) => {
          setTypedDate(target.value);
          if (target.value && target.validity.valid) onChange(target.value);
        }}
        onBlur={() => setTypedDate(undefined)}
      />
    </div>
  );
}
