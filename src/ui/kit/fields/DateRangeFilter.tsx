import { Input } from "./Input";

interface DateRangeFilterProps {
  /** "YYYY-MM-DD", or empty. */
  from: string;
  to: string;
  onFromChange: (date: string) => void;
  onToChange: (date: string) => void;
}

export const DateRangeFilter = ({ from, to, onFromChange, onToChange }: DateRangeFilterProps) => (
  <div className="flex items-center gap-2 *:[input]:w-[150px]">
    <Input
      type="date"
      aria-label="From"
      value={from}
      onChange={(event) => onFromChange(event.target.value)}
    />
    <span className="text-subtle">to</span>
    <Input type="date" aria-label="To" value={to} onChange={(event) => onToChange(event.target.value)} />
  </div>
);
