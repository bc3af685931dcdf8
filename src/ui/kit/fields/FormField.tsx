import { type ReactNode, use, useId } from "react";
import { cn } from "@/ui/kit/cn";
import { FieldContext, ReadingContext } from "./field";

interface FormFieldProps {
  label: string;
  /** Shows the mark. Whether saving is possible is the screen's decision. */
  required?: boolean;
  error?: string;
  hint?: string;
  /** The control's id. The kit's controls take it over, or one that is made for them. */
  htmlFor?: string;
  /** Puts the label after its control, as for a switch. */
  isBeside?: boolean;
  className?: string;
  children: ReactNode;
}

export function FormField({
  label,
  required,
  error,
  hint,
  htmlFor,
  isBeside,
  className,
  children,
}: FormFieldProps) {
  const isReading = use(ReadingContext);
  const ownId = useId();
  const id = htmlFor ?? ownId;
  const noteId = `${id}-note`;
  const note = error || hint;

  const control = isReading ? (
    <fieldset disabled className="contents [&_:disabled]:text-primary">
      {children}
    </fieldset>
  ) : (
    children
  );
  const caption = (
    <label htmlFor={id} className={cn("text-secondary", !isBeside && "font-medium text-small")}>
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
      {!isBeside && caption}
      <FieldContext
        value={{
          id,
          "aria-describedby": note ? noteId : undefined,
          "aria-invalid": error ? true : undefined,
          "aria-required": required ? true : undefined,
        }}
      >
        {isBeside ? (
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
