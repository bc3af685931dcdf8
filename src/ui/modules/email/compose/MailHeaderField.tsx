import { X } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { RoundButton } from "@/ui/kit/RoundButton";

interface MailHeaderFieldProps extends Pick<ComponentProps<"input">, "autoFocus" | "placeholder"> {
  label: "To" | "Cc" | "Bcc" | "Subject";
  value: string;
  onChange: (text: string) => void;
  onRemove?: () => void;
  children?: ReactNode;
}

/** A field for the recipients or the subject. */
export const MailHeaderField = ({
  label,
  value,
  onChange,
  onRemove,
  children,
  ...rest
}: MailHeaderFieldProps) => (
  <div className="mx-6 flex h-11 shrink-0 items-center gap-2 border-faint border-b focus-within:border-brand focus-within:shadow-[0_1px_var(--brand)] short:h-9">
    <label className="flex h-full min-w-0 flex-1 items-center gap-2">
      {label === "Subject" ? (
        <span className="sr-only">Subject</span>
      ) : (
        <span className="w-7 text-subtle">{label}:</span>
      )}
      <input
        type="text"
        autoComplete="off"
        value={value}
        onChange={({ target }) => onChange(target.value)}
        className={`h-full min-w-0 flex-1 bg-transparent text-primary outline-none ${label === "Subject" ? "font-semibold" : ""}`}
        {...rest}
      />
    </label>
    {children}
    {onRemove && (
      <RoundButton
        icon={X}
        size={24}
        iconSize={14}
        surface="bare"
        title={`Remove ${label}`}
        aria-label={`Remove ${label}`}
        onClick={onRemove}
      />
    )}
  </div>
);
