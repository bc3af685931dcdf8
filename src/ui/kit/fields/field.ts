import { createContext, use } from "react";

/**
 * The look of inputs, text areas and select triggers. Height and padding are their own. The calendar's button within a
 * date has the focus for itself.
 */
export const fieldLook =
  "w-full rounded-control border border-transparent bg-search text-base text-primary not-aria-invalid:shadow-field outline-none hover:bg-search-hover focus-visible:border-brand focus-visible:bg-card focus-visible:shadow-focus [input&]:focus-within:border-brand [input&]:focus-within:bg-card [input&]:focus-within:shadow-focus not-focus-visible:aria-invalid:border-danger aria-invalid:bg-danger-tint disabled:cursor-not-allowed disabled:bg-header disabled:text-faint disabled:shadow-none";

interface FieldProps {
  id?: string;
  "aria-describedby"?: string;
  "aria-invalid"?: true;
  "aria-required"?: true;
}

export const FieldContext = createContext<FieldProps>({});

/** True where fields are only read. Their controls are disabled then. */
export const ReadingContext = createContext(false);

/** Ties a control to the label, hint and error of the `FormField` around it. The control's own attributes go after these and win. */
export const useFieldProps = () => use(FieldContext);
