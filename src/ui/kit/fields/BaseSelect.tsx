import { Select as Primitive } from "radix-ui";
import { type FocusEvent, Fragment, useState } from "react";
import { POPUP_PROPS } from "@/ui/kit/overlays/popupProps";
import { SearchableSelect } from "./SearchableSelect";
import { SelectTrigger } from "./SelectTrigger";
import {
  ADD_NEW_VALUE,
  getOptionClasses,
  NOT_LOADED_TEXT,
  OPTIONS_NOT_LOADED,
  SEARCH_THRESHOLD,
  type SelectOption,
} from "./selectOptions";
import { type SelectValueProps, useSelectValue } from "./useSelectValue";

export interface BaseSelectProps extends SelectValueProps {
  options: readonly SelectOption[];
  placeholder?: string;
  disabled?: boolean;
  /** Shows a search box even if the list is short. */
  isSearchable?: boolean;
  "aria-label"?: string;
  /** Called after the list has closed, just before the trigger gets the focus. */
  onClosed?: () => void;
}

/** A select for one value. Long lists have a search box. */
export function BaseSelect(props: BaseSelectProps) {
  const { value, options } = props;
  const count = options.length;
  const [lastDrawn, setLastDrawn] = useState({ value, count, isLong: count > SEARCH_THRESHOLD });
  if (value !== lastDrawn.value || count !== lastDrawn.count) {
    // Choosing a value may add or remove an option. The list then keeps its search box, or stays without one, because
    // another kind of list would lose the focus.
    const isChoice = value !== lastDrawn.value && Math.abs(count - lastDrawn.count) < 2;
    setLastDrawn({ value, count, isLong: isChoice ? lastDrawn.isLong : count > SEARCH_THRESHOLD });
  }
  return props.isSearchable || lastDrawn.isLong ? (
    <SearchableSelect {...props} />
  ) : (
    <PlainSelect {...props} />
  );
}

/**
 * When the list opens, its first option gets the focus. If this is "Add new", the focus moves on to the next option.
 */
function skipAddNewOption(event: FocusEvent) {
  const list = event.currentTarget.closest("[role=listbox]")!;
  const next = list.querySelectorAll<HTMLElement>("[role=option]:not([aria-disabled=true])")[1];
  if (!next || list.contains(event.relatedTarget)) return;
  // Otherwise "Add new" would be highlighted as well.
  event.preventDefault();
  next.focus();
}

/** Returns a disabled option for an empty list, which would look like a thin strip otherwise. */
const createEmptyListOption = (options: readonly SelectOption[]): SelectOption[] => [
  {
    value: "nothing",
    label: options === OPTIONS_NOT_LOADED ? NOT_LOADED_TEXT : "Nothing to choose from",
    disabled: true,
  },
];

/** Adds a prefix to an option's value, because Radix reserves the empty text for "nothing selected". */
const toRadixValue = (value: string) => `=${value}`;

function PlainSelect(props: BaseSelectProps) {
  const { options, placeholder, disabled, onClosed } = props;
  const [value, choose] = useSelectValue(props);
  const chosen = options.find((option) => option.value === value);
  // An invoice has hundreds of selects, so the options are only rendered once the trigger is focused or hovered. They
  // can't wait until the list opens, because the arrow keys also work while it's closed.
  const [isListMounted, setIsListMounted] = useState(false);
  const mountList = () => setIsListMounted(true);
  return (
    <Primitive.Root
      value={value && toRadixValue(value)}
      onValueChange={(item) => choose(item.slice(1))}
      disabled={disabled}
    >
      <Primitive.Trigger asChild onFocus={mountList} onPointerEnter={mountList}>
        <SelectTrigger label={chosen?.label} placeholder={placeholder} aria-label={props["aria-label"]} />
      </Primitive.Trigger>
      {isListMounted && (
        <Primitive.Portal>
          <Primitive.Content
            position="popper"
            sideOffset={4}
            {...POPUP_PROPS}
            onCloseAutoFocus={(event) => {
              POPUP_PROPS.onCloseAutoFocus(event);
              onClosed?.();
            }}
            className="z-10 max-h-[min(288px,var(--radix-select-content-available-height))] min-w-(--radix-select-trigger-width) max-w-(--radix-select-content-available-width) overflow-hidden rounded-card border border-popover bg-card shadow-popover"
          >
            <Primitive.Viewport className="p-1.5">
              {(options.length > 0 ? options : createEmptyListOption(options)).map((option) => (
                <Fragment key={option.value}>
                  <Primitive.Item
                    value={toRadixValue(option.value)}
                    disabled={option.disabled}
                    onFocus={option.value === ADD_NEW_VALUE ? skipAddNewOption : undefined}
                    className={getOptionClasses(option, value)}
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
      )}
    </Primitive.Root>
  );
}
