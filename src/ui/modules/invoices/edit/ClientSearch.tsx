import { Popover } from "radix-ui";
import { type KeyboardEvent, useId, useState } from "react";
import { type ClientRecord, useClients } from "@/ui/data/clients";
import { Input } from "@/ui/kit/fields/Input";
import { SelectList } from "@/ui/kit/fields/SelectPopover";
import { getOptionClasses } from "@/ui/kit/fields/selectOptions";
import { POPUP_PROPS } from "@/ui/kit/overlays/popupProps";
import { ClientsQueryState } from "@/ui/records/ClientsQueryState";

/** So many are offered before anything is typed. */
const OFFERED = 8;

/** Whoever takes another client writes over the last search. */
const markAll = (field: HTMLInputElement | null) => field?.setSelectionRange(0, field.value.length);

interface ClientSearchProps {
  /** What the field is for. */
  "aria-label": string;
  text: string;
  onTextChange: (text: string) => void;
  onChoose: (clientId: string) => void;
}

/** Finds one of the firm's clients by name or code. */
export function ClientSearch({ "aria-label": label, text, onTextChange, onChoose }: ClientSearchProps) {
  const query = useClients();
  const [isOpen, setIsOpen] = useState(false);
  const [highlight, setHighlight] = useState(0);
  const listId = useId();

  const wanted = text.trim().toLowerCase();
  const isMeant = ({ businessName, clientCode }: ClientRecord) =>
    businessName.toLowerCase().includes(wanted) || clientCode?.toLowerCase().includes(wanted);
  const listed = wanted ? (query.data ?? []).filter(isMeant) : (query.data ?? []).slice(0, OFFERED);

  function onKeyDown(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing) return;
    if (event.key === "ArrowDown") setHighlight(Math.min(listed.length - 1, isOpen ? highlight + 1 : 0));
    else if (event.key === "ArrowUp") setHighlight(Math.max(0, highlight - 1));
    else if (event.key !== "Enter") return;
    else if (isOpen && listed[highlight]) onChoose(listed[highlight].id);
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
          aria-activedescendant={isOpen && listed[highlight] ? `${listId}-${highlight}` : undefined}
          placeholder="Search client or business..."
          autoComplete="off"
          value={text}
          ref={markAll}
          onClick={() => setIsOpen(true)}
          onBlur={() => setIsOpen(false)}
          onKeyDown={onKeyDown}
          onChange={(event) => {
            onTextChange(event.target.value);
            setHighlight(0);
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
          // The field keeps the focus, and with it the list.
          onMouseDown={(event) => event.preventDefault()}
          className="z-10 w-(--radix-popover-trigger-width) overflow-hidden rounded-card border border-popover bg-card shadow-popover outline-none"
        >
          {listed.length > 0 ? (
            <SelectList
              id={listId}
              role="listbox"
              aria-label="Clients"
              rows={listed}
              highlightIndex={highlight}
            >
              {({ id, businessName, clientCode }, index) => (
                // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the field has the focus and the keys
                <div
                  key={id}
                  ref={index === highlight ? (row) => row?.scrollIntoView({ block: "nearest" }) : undefined}
                  id={`${listId}-${index}`}
                  role="option"
                  aria-posinset={index + 1}
                  aria-setsize={listed.length}
                  aria-selected={false}
                  data-highlighted={index === highlight || undefined}
                  onPointerMove={() => setHighlight(index)}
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
