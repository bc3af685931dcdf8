import { useState } from "react";
import { ADD_NEW_VALUE } from "./selectOptions";

export interface SelectValueProps {
  /** An empty or missing value shows the placeholder. */
  value?: string | null;
  /** The initial value of a select that stores its value itself. */
  defaultValue?: string;
  onValueChange?: (value: string) => void;
}

/**
 * Returns the selected value and a function to change it. The select stores the value itself if it has no `value` prop.
 */
export function useSelectValue(props: SelectValueProps) {
  const [ownValue, setOwnValue] = useState(props.defaultValue);
  // Checks for the prop, not for its value: an owner may pass undefined if nothing is selected.
  const isControlled = "value" in props;
  const choose = (value: string) => {
    if (!isControlled && value !== ADD_NEW_VALUE) setOwnValue(value);
    props.onValueChange?.(value);
  };
  return [(isControlled ? props.value : ownValue) || "", choose] as const;
}
