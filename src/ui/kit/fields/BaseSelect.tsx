import { Select as Primitive } from "radix-ui";
import { type FocusEvent, Fragment, useState } from "react";
import { POPUP } from "@/ui/kit/overlays/popup";
import { SearchableSelect } from "./SearchableSelect";
import { SelectTrigger } from "./SelectTrigger";
import {
  ADD_NEW_VALUE,
  NO_OPTIONS,
  NOT_LOADED,
  optionLook,
  SEARCH_THRESHOLD,
  type SelectOption,
} from "./selectOptions";
import { type ChoiceProps, useChoice } from "./useChoice";

export interface BaseSelectProps extends ChoiceProps {
  options: readonly SelectOption[];
  placeholder?: string;
  disabled?: boolean;
  /** Offers a search also in a short list. */
  isSearchable?: boolean;
  "aria-label"?: string;
  /** Called when the list has closed, just before the focus returns to the trigger. */
  onClosed?: () => void;
}

/** One choice: a plain list, or one with a search box when it is long. */
export function BaseSelect(props: BaseSelectProps) {
  const { value, options } = props;
  const count = options.length;
  const [drawn, setDrawn] = useState({ value, count, isLong: count > SEARCH_THRESHOLD });
  if (value !== drawn.value || count !== drawn.count) {
    // A choice may bring an option that takes it back, or end one that isn't offered any more. Another list would drop the focus.
    const isChoice = value !== drawn.value && Math.abs(count - drawn.count) < 2;
    setDrawn({ value, count, isLong: isChoice ? drawn.isLong : count > SEARCH_THRESHOLD });
  }
  return props.isSearchable || drawn.isLong ? <SearchableSelect {...props} /> : <PlainSelect {...props} />;
}

/** The list opens with its first option highlighted. From an entry that adds a new one the focus goes on to that. */
function skipWhenOpening(event: FocusEvent) {
  const list = event.currentTarget.closest("[role=listbox]")!;
  const next = list.querySelectorAll<HTMLElement>("[role=option]:not([aria-disabled=true])")[1];
  if (!next || list.contains(event.relatedTarget)) return;
  // Else the entry would look highlighted as well.
  event.preventDefault();
  next.focus();
}

/** An empty list would open as a thin strip. */
const emptyList = (options: readonly SelectOption[]): SelectOption[] => [
  {
    value: "nothing",
    label: options === NO_OPTIONS ? NOT_LOADED : "Nothing to choose from",
    disabled: true,
  },
];

/** The primitive reserves the empty text for "nothing chosen", but an option may have it. */
const toItem = (value: string) => `=${value}`;

function PlainSelect(props: BaseSelectProps) {
  const { options, placeholder, disabled, onClosed } = props;
  const [value, choose] = useChoice(props);
  const chosen = options.find((option) => option.value === value);
  // An invoice has hundreds of selects. The keys choose in a closed list too, so it is there once its trigger has the focus.
  const [isNear, setIsNear] = useState(false);
  const prepare = () => setIsNear(true);
  return (
    <Primitive.Root
      value={value && toItem(value)}
      onValueChange={(item) => choose(item.slice(1))}
      disabled={disabled}
    >
      <Primitive.Trigger asChild onFocus={prepare} onPointerEnter={prepare}>
        <SelectTrigger label={chosen?.label} placeholder={placeholder} aria-label={props["aria-label"]} />
      </Primitive.Trigger>
      {isNear && (
        <Primitive.Portal>
          <Primitive.Content
            position="popper"
            sideOffset={4}
            {...POPUP}
            onCloseAutoFocus={(event) => {
              POPUP.onCloseAutoFocus(event);
              onClosed?.();
            }}
            className="z-10 max-h-[min(288px,var(--radix-select-content-available-height))] min-w-(--radix-select-trigger-width) max-w-(--radix-select-content-available-width) overflow-hidden rounded-card border border-popover bg-card shadow-popover"
          >
            <Primitive.Viewport className="p-1.5">
              {(options.length > 0 ? options : emptyList(options)).map((option) => (
                <Fragment key={option.value}>
                  <Primitive.Item
                    value={toItem(option.value)}
                    disabled={option.disabled}
                    onFocus={option.value === ADD_NEW_VALUE ? skipWhenOpening : undefined}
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
      )}
    </Primitive.Root>
  );
}
