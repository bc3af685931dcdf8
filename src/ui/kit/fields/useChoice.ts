import { useState } from "react";
import { ADD_NEW_VALUE } from "./selectOptions";

export interface ChoiceProps {
  /** An empty text or none shows the placeholder. */
  value?: string | null;
  /** Where a select starts whose owner doesn't hold the value. */
  defaultValue?: string;
  onValueChange?: (value: string) => void;
}

/** The chosen value, held by the owner who passes one, else by the select itself. */
export function useChoice(props: ChoiceProps) {
  const [own, setOwn] = useState(props.defaultValue);
  // An owner with nothing chosen passes none: that is still his value.
  const isOwners = "value" in props;
  const choose = (value: string) => {
    if (!isOwners && value !== ADD_NEW_VALUE) setOwn(value);
    props.onValueChange?.(value);
  };
  return [(isOwners ? props.value : own) || "", choose] as const;
}
