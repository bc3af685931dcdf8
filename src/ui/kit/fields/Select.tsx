import { useLayoutEffect, useRef, useState } from "react";
import { AddOptionDialog } from "@/ui/kit/overlays/AddOptionDialog";
import { BaseSelect, type BaseSelectProps } from "./BaseSelect";
import { ADD_NEW_VALUE, type AddNewOption } from "./selectOptions";
import { useSelectValue } from "./useSelectValue";

interface SelectProps extends Omit<BaseSelectProps, "onClosed"> {
  /** Adds "Add new" as the first option. */
  addNew?: AddNewOption;
}

export const Select = ({ addNew, ...rest }: SelectProps) =>
  addNew ? <ExtendableSelect {...rest} addNew={addNew} /> : <BaseSelect {...rest} />;

function ExtendableSelect({ addNew, ...rest }: SelectProps & { addNew: AddNewOption }) {
  const [value, choose] = useSelectValue(rest);
  // Each opened dialog has its own object. A save that finishes late can't close the next dialog.
  const [dialog, setDialog] = useState<object>();
  const isAdding = useRef(false);

  // By the time a save finishes, the form may have changed. The new value must go to its latest `onValueChange`.
  const latestChoose = useRef(choose);
  useLayoutEffect(() => {
    latestChoose.current = choose;
  });

  return (
    <>
      <BaseSelect
        {...rest}
        value={value}
        onValueChange={(next) => {
          if (next === ADD_NEW_VALUE) isAdding.current = true;
          else choose(next);
        }}
        options={[{ value: ADD_NEW_VALUE, label: `+ Add new ${addNew.label}` }, ...rest.options]}
        // The trigger gets the focus after `onClosed`. The dialog opens later, so that it returns the focus to the
        // trigger when it closes.
        onClosed={() => {
          if (!isAdding.current) return;
          isAdding.current = false;
          setTimeout(() => setDialog({}));
        }}
      />
      {dialog && (
        <AddOptionDialog
          onClose={() => setDialog((current) => (current === dialog ? undefined : current))}
          addNew={addNew}
          existingOptions={rest.options}
          onAdded={(added) => latestChoose.current(added)}
        />
      )}
    </>
  );
}
