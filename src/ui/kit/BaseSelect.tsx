import { Select as Primitive } from "radix-ui";
import { Fragment } from "react";
import { SearchableSelect } from "./SearchableSelect";
import { SelectTrigger } from "./SelectTrigger";
import { ADD_NEW_VALUE, optionLook, SEARCH_THRESHOLD, type SelectOption } from "./selectOptions";
import { type ChoiceProps, useChoice } from "./useChoice";

export interface BaseSelectProps extends ChoiceProps {
  options: readonly SelectOption[];
  placeholder?: string;
  disabled?: boolean;
  "aria-label"?: string;
  /** Called when the list has closed and the focus would return to the trigger. The handler may cancel that. */
  onCloseAutoFocus?: (event: Event) => void;
}

/** One choice: a plain list, or one with a search box when it is long. */
export const BaseSelect = (props: BaseSelectProps) =>
  props.options.length > SEARCH_THRESHOLD ? <SearchableSelect {...props} /> : <PlainSelect {...props} />;

/** The primitive reserves the empty text for "nothing chosen", but an option may have it. */
const toItem = (value: string) => `=${value}`;

function PlainSelect(props: BaseSelectProps) {
  const { options, placeholder, disabled, onCloseAutoFocus } = props;
  const [value, choose] = useChoice(props);
  const chosen = options.find((option) => option.value === value);
  return (
    <Primitive.Root
      value={value && toItem(value)}
      onValueChange={(item) => choose(item.slice(1))}
      disabled={disabled}
    >
      <Primitive.Trigger asChild>
        <SelectTrigger label={chosen?.label} placeholder={placeholder} aria-label={props["aria-label"]} />
      </Primitive.Trigger>
      <Primitive.Portal>
        <Primitive.Content
          position="popper"
          sideOffset={4}
          collisionPadding={8}
          onCloseAutoFocus={onCloseAutoFocus}
          className="z-10 max-h-[min(288px,var(--radix-select-content-available-height))] min-w-(--radix-select-trigger-width) max-w-(--radix-select-content-available-width) overflow-hidden rounded-card border border-popover bg-card shadow-popover"
        >
          <Primitive.Viewport className="p-1.5">
            {options.map((option) => (
              <Fragment key={option.value}>
                <Primitive.Item
                  value={toItem(option.value)}
                  disabled={option.disabled}
                  className={optionLook(option, value)}
                >
                  <Primitive.ItemText>{option.label}</Primitive.ItemText>
                </Primitive.Item>
                {option.value === ADD_NEW_VALUE && (
                  <Primitive.Separator className="-mx-1.5 my-1.5 border-faint border-b" />
                )}
              </Fragment>
            ))}
          </Primitive.Viewport>
        </Primitive.Content>
      </Primitive.Portal>
    </Primitive.Root>
  );
}
