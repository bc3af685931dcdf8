import { Popover } from "radix-ui";
import { type KeyboardEvent, useId, useState } from "react";
import { type ClientRecord, useClients } from "@/ui/data/clients";
import { Input } from "@/ui/kit/fields/Input";
import { SelectList } from "@/ui/kit/fields/SelectPopover";
import { getOptionClasses } from "@/ui/kit/fields/selectOptions";
import { POPUP_PROPS } from "@/ui/kit/overlays/popupProps";
import { ClientsQueryState } from "@/ui/records/ClientsQueryState";

/** The number of clients that are listed before the user types. */
const INITIAL_RESULT_COUNT = 8;

/** Selects the previous search text, so that typing replaces it. */
const selectText = (field: HTMLInputElement | null) => field?.setSelectionRange(0, field.value.length);

interface ClientSearchProps {
  "aria-label": string;
  text: string;
  onTextChange: (text: string) => void;
  onChoose: (clientId: string) => void;
}

/** Finds one of the firm's clients by name or code. */
export function ClientSearch({ "aria-label": label, text, onTextChange, onChoose }: ClientSearchProps) {
  const query = useClients();
  const [isOpen, setIsOpen] = useState(false);
  const [highlightIndex, setHighlightIndex] = useState(0);
  const listId = useId();

  const searchText = text.trim().toLowerCase();
  const matchesSearch = ({ businessName, clientCode }: ClientRecord) =>
    businessName.toLowerCase().includes(searchText) || clientCode?.toLowerCase().includes(searchText);
  const matchingClients = searchText
    ? (query.data ?? []).filter(matchesSearch)
    : (query.data ?? []).slice(0, INITIAL_RESULT_COUNT);

  function onKeyDown(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing) return;
    if (event.key === "ArrowDown")
      setHighlightIndex(Math.min(matchingClients.length - 1, isOpen ? highlightIndex + 1 : 0));
    else if (event.key === "ArrowUp") setHighlightIndex(Math.max(0, highlightIndex - 1));
    else if (event.key !== "Enter") return;
    else if (isOpen && matchingClients[highlightIndex]) onChoose(matchingClients[highlightIndex].id);
    setIsOpen(true);
    event.preventDefault();
  }

  return (
    <Popover.Root open={isOpen} onOpenChange={setIsOpen}>
      <Popover.Anchor asChild>
        <Input
          role="combobox"
          aria-label={label}
          aria-expanded={isOpen}
          aria-controls={listId}
          aria-activedescendant={
            isOpen && matchingClients[highlightIndex] ? `${listId}-${highlightIndex}` : undefined
          }
          placeholder="Search client or business..."
          autoComplete="off"
          value={text}
          ref={selectText}
          onClick={() => setIsOpen(true)}
          onBlur={() => setIsOpen(false)}
          onKeyDown={onKeyDown}
          onChange={(event) => {
            onTextChange(event.target.value);
            setHighlightIndex(0);
            setIsOpen(true);
          }}
        />
      </Popover.Anchor>
      <Popover.Portal>
        <Popover.Content
          aria-label="Clients"
          align="start"
          sideOffset={4}
          {...POPUP_PROPS}
          onOpenAutoFocus={(event) => event.preventDefault()}
          onCloseAutoFocus={(event) => event.preventDefault()}
          // Keeps the focus in the search field. When the field loses the focus, the list closes.
          onMouseDown={(event) => event.preventDefault()}
          className="z-10 w-(--radix-popover-trigger-width) overflow-hidden rounded-card border border-popover bg-card shadow-popover outline-none"
        >
          {matchingClients.length > 0 ? (
            <SelectList
              id={listId}
              role="listbox"
              aria-label="Clients"
              rows={matchingClients}
              highlightIndex={highlightIndex}
            >
              {({ id, businessName, clientCode }, index) => (
                // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the search field has the focus and handles the keys
                <div
                  key={id}
                  ref={
                    index === highlightIndex ? (row) => row?.scrollIntoView({ block: "nearest" }) : undefined
                  }
                  id={`${listId}-${index}`}
                  role="option"
                  aria-posinset={index + 1}
                  aria-setsize={matchingClients.length}
                  aria-selected={false}
                  data-highlighted={index === highlightIndex || undefined}
                  onPointerMove={() => setHighlightIndex(index)}
                  onClick={() => onChoose(id)}
                  className={getOptionClasses({ value: id, label: businessName }, "")}
                >
                  {businessName} <span className="ml-2 font-mono text-faint text-small">{clientCode}</span>
                </div>
              )}
            </SelectList>
          ) : (
            <ClientsQueryState query={query}>
              <p role="status" className="px-3.5 py-3 text-faint">
                No clients found.
              </p>
            </ClientsQueryState>
          )}
        </Popover.Content>
      </Popover.Portal>
    </Popover.Root>
  );
}
