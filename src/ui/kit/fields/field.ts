import { createContext, use } from "react";

/**
 * The shared classes of inputs, text areas and select triggers, which add their own height and padding. `focus-within`
 * is for date fields, in which the calendar button can have the focus.
 */
export const fieldClasses =
  "w-full rounded-control border border-transparent bg-search text-base text-primary not-aria-invalid:shadow-field outline-none hover:bg-search-hover focus-visible:border-brand focus-visible:bg-card focus-visible:shadow-focus [input&]:focus-within:border-brand [input&]:focus-within:bg-card [input&]:focus-within:shadow-focus not-focus-visible:aria-invalid:border-danger aria-invalid:bg-danger-tint disabled:cursor-not-allowed disabled:bg-header disabled:text-faint disabled:shadow-none";

interface FieldProps {
  id?: string;
  "aria-describedby"?: string;
  "aria-invalid"?: true;
  "aria-required"?: true;
}

export const FieldContext = createContext<FieldProps>({});

/** True if a form can only be read. Its `FormField`s then disable their controls. */
export const ReadOnlyContext = createContext(false);

/**
 * Connects a control with the label, hint and error of the `FormField` around it. The control's own props must come
 * after these, to have priority.
 */
export const useFieldProps = () => use(FieldContext);
