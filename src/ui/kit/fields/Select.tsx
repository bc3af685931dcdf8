import { useLayoutEffect, useRef, useState } from "react";
import { AddOptionDialog } from "@/ui/kit/overlays/AddOptionDialog";
import { BaseSelect, type BaseSelectProps } from "./BaseSelect";
import { ADD_NEW_VALUE, type AddNewOption } from "./selectOptions";
import { useChoice } from "./useChoice";

interface SelectProps extends Omit<BaseSelectProps, "onClosed"> {
  /** Offers, as the first entry, to add a new option. */
  addNew?: AddNewOption;
}

export const Select = ({ addNew, ...rest }: SelectProps) =>
  addNew ? <ExtendableSelect {...rest} addNew={addNew} /> : <BaseSelect {...rest} />;

function ExtendableSelect({ addNew, ...rest }: SelectProps & { addNew: AddNewOption }) {
  const [value, choose] = useChoice(rest);
  // One for each opening: a save that ends late leaves the next dialog open.
  const [dialog, setDialog] = useState<object>();
  const isAdding = useRef(false);

  // A save may end when the user has gone on with the form: the value goes to the owner's handler of that moment.
  const chooseNow = useRef(choose);
  useLayoutEffect(() => {
    chooseNow.current = choose;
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
        // The trigger has the focus back one turn later. From there the dialog takes it, and gives it back at its end.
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
          existing={rest.options}
          onAdded={(added) => chooseNow.current(added)}
        />
      )}
    </>
  );
}
