import { Search } from "lucide-react";
import type { Ref } from "react";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";

interface SearchFieldProps {
  ref?: Ref<HTMLInputElement>;
  value: string;
  /** Called at every keystroke, with the exact text. */
  onChange: (text: string) => void;
  placeholder?: string;
  maxLength?: number;
  /** The maximum width in pixels. If there isn't enough space, the field shrinks to 220. */
  width?: number;
  className?: string;
}

export const SearchField = ({
  ref,
  value,
  onChange,
  placeholder = "Search…",
  maxLength,
  width = 280,
  className,
}: SearchFieldProps) => (
  <label
    className={cn(
      "flex h-9 max-h-9 min-h-9 flex-[1_1_220px] cursor-text items-center gap-2 rounded-full border border-faint bg-card px-3.5 text-faint focus-within:border-brand focus-within:shadow-focus",
      className,
    )}
    style={{ width, maxWidth: width }}
  >
    <Icon icon={Search} size={15} />
    <input
      ref={ref}
      type="text"
      value={value}
      onChange={(event) => onChange(event.target.value)}
      maxLength={maxLength}
      placeholder={placeholder}
      aria-label={placeholder.replace(/…$/, "")}
      className="min-w-0 flex-1 bg-transparent text-primary outline-none"
    />
  </label>
);
