import { Popover } from "radix-ui";
import { useEffect, useRef, useState } from "react";
import type { ClientContactSearchResult } from "@/contract/clientContacts";
import { useSearchClientContacts } from "@/ui/data/clientContacts";
import { Input } from "@/ui/kit/fields/Input";
import { POPUP_PROPS } from "@/ui/kit/overlays/popupProps";
import { fullName } from "@/ui/kit/text";
import { describe } from "@/ui/records/describe";

const SEARCH_DELAY_MS = 250;

interface ExistingContactSearchProps {
  onSelect: (contact: ClientContactSearchResult) => void;
}

/** Finds a contact of another client, to copy their details. For example, a person may be a director of two companies. */
export function ExistingContactSearch({ onSelect }: ExistingContactSearchProps) {
  const [text, setText] = useState("");
  const [isOpen, setIsOpen] = useState(false);
  const {
    mutate: search,
    data: contacts = [],
    variables: requestedSearchText,
    isPending,
    error,
  } = useSearchClientContacts();
  const input = useRef<HTMLInputElement>(null);
  const searchText = text.trim();

  useEffect(() => {
    if (!searchText) return;
    const timer = setTimeout(() => search(searchText), SEARCH_DELAY_MS);
    return () => clearTimeout(timer);
  }, [searchText, search]);

  function selectContact(contact: ClientContactSearchResult) {
    input.current?.focus();
    setText("");
    setIsOpen(false);
    onSelect(contact);
  }

  const getStatusText = () => {
    if (isPending || requestedSearchText !== searchText) return "Searching…";
    if (error) return describe(error);
    return contacts.length === 0 && "No matches.";
  };

  return (
    <Popover.Root open={isOpen && searchText !== ""} onOpenChange={setIsOpen}>
      <div className="mb-3 grid grid-cols-[1fr_328px] items-center gap-4 rounded-card border border-faint px-3 py-2.5">
        <div>
          <h3 className="font-semibold text-primary">Select from existing contacts</h3>
          <p className="text-small text-subtle">
            Search a person already on file at another client to autofill their details.
          </p>
        </div>
        <Popover.Anchor asChild>
          <Input
            ref={input}
            placeholder="Search existing contacts…"
            aria-label="Search existing contacts"
            autoComplete="off"
            maxLength={200}
            value={text}
            onFocus={() => setIsOpen(true)}
            // Enter would save the contact in the form around this field.
            onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
            onChange={(event) => {
              setText(event.target.value);
              setIsOpen(true);
            }}
          />
        </Popover.Anchor>
      </div>
      {/* Inside the dialog instead of a portal, because nothing outside of an open dialog can be scrolled. */}
      <Popover.Content
        aria-label="Existing contacts"
        align="start"
        sideOffset={4}
        {...POPUP_PROPS}
        onOpenAutoFocus={(event) => event.preventDefault()}
        onInteractOutside={(event) => {
          if (event.target === input.current) event.preventDefault();
        }}
        className="z-10 max-h-60 w-(--radix-popover-trigger-width) overflow-y-auto rounded-card border border-popover bg-card p-1.5 shadow-popover outline-none"
      >
        {getStatusText() ? (
          <p role="status" className="px-2 py-1.5 text-faint">
            {getStatusText()}
          </p>
        ) : (
          contacts.map((contact) => (
            <button
              key={contact.id}
              type="button"
              onClick={() => selectContact(contact)}
              className="w-full rounded-control px-2 py-1.5 text-left hover:bg-brand-tint focus-visible:bg-brand-tint focus-visible:-outline-offset-2"
            >
              {fullName(contact)} <span className="text-faint">(Client: {contact.clientName})</span>
            </button>
          ))
        )}
      </Popover.Content>
    </Popover.Root>
  );
}
