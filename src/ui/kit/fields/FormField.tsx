import { type ReactNode, use, useId } from "react";
import { cn } from "@/ui/kit/cn";
import { FieldContext, ReadOnlyContext } from "./field";

interface FormFieldProps {
  label: string;
  /** Only shows an asterisk. The screen must check that the field is filled in. */
  required?: boolean;
  error?: string;
  hint?: string;
  /** The id of the control. The kit's controls get it automatically, and don't need one. */
  htmlFor?: string;
  /** Shows the label after the control, as is usual for a switch. */
  isLabelAfter?: boolean;
  className?: string;
  children: ReactNode;
}

export function FormField({
  label,
  required,
  error,
  hint,
  htmlFor,
  isLabelAfter,
  className,
  children,
}: FormFieldProps) {
  const isReadOnly = use(ReadOnlyContext);
  const ownId = useId();
  const id = htmlFor ?? ownId;
  const noteId = `${id}-note`;
  const note = error || hint;

  const control = isReadOnly ? (
    <fieldset disabled className="contents [&_:disabled]:text-primary">
      {children}
    </fieldset>
  ) : (
    children
  );
  const caption = (
    <label htmlFor={id} className={cn("text-secondary", !isLabelAfter && "font-medium text-small")}>
      {label}
      {required && (
        <span className="text-danger" aria-hidden>
          {" *"}
        </span>
      )}
    </label>
  );

  return (
    <div className={cn("flex min-w-0 flex-col gap-1", className)}>
      {!isLabelAfter && caption}
      <FieldContext
        value={{
          id,
          "aria-describedby": note ? noteId : undefined,
          "aria-invalid": error ? true : undefined,
          "aria-required": required ? true : undefined,
        }}
      >
        {isLabelAfter ? (
          <div className="flex min-h-9 items-center gap-2.5">
            {control}
            {caption}
          </div>
        ) : (
          control
        )}
      </FieldContext>
      {note && (
        <p id={noteId} className={cn("text-small", error ? "text-danger" : "text-faint")}>
          {note}
        </p>
      )}
    </div>
  );
}
