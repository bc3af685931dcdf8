import { type ReactNode, useId } from "react";
import { cn } from "./cn";
import { FieldContext } from "./field";

interface FormFieldProps {
  label: string;
  /** Shows the mark. Whether saving is possible is the screen's decision. */
  required?: boolean;
  error?: string;
  hint?: string;
  /** The control's id. The kit's controls take it over, or one that is made for them. */
  htmlFor?: string;
  className?: string;
  children: ReactNode;
}

export function FormField({ label, required, error, hint, htmlFor, className, children }: FormFieldProps) {
  const ownId = useId();
  const id = htmlFor ?? ownId;
  const noteId = `${id}-note`;
  const note = error || hint;

  return (
    <div className={cn("flex min-w-0 flex-col gap-1", className)}>
      <label htmlFor={id} className="font-medium text-secondary text-small">
        {label}
        {required && (
          <span className="text-danger" aria-hidden>
            {" *"}
          </span>
        )}
      </label>
      <FieldContext
        value={{
          id,
          "aria-describedby": note ? noteId : undefined,
          "aria-invalid": error ? true : undefined,
          "aria-required": required ? true : undefined,
        }}
      >
        {children}
      </FieldContext>
      {note && (
        <p id={noteId} className={cn("text-small", error ? "text-danger" : "text-faint")}>
          {note}
        </p>
      )}
    </div>
  );
}
