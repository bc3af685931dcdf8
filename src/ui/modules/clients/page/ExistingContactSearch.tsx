import { Popover } from "radix-ui";
import { useEffect, useRef, useState } from "react";
import type { ClientContactSearchResult } from "@/contract/clientContacts";
import { useSearchClientContacts } from "@/ui/data/clientContacts";
import { Input } from "@/ui/kit/fields/Input";
import { POPUP_PROPS } from "@/ui/kit/overlays/popupProps";
import { fullName } from "@/ui/kit/text";
import { describe } from "@/ui/records/describe";

const PAUSE_MS = 250;

interface ExistingContactSearchProps {
  onPick: (contact: ClientContactSearchResult) => void;
}

/** Finds somebody who is on file at another client: directors sit on several boards. */
export function ExistingContactSearch({ onPick }: ExistingContactSearchProps) {
  const [text, setText] = useState("");
  const [isOpen, setIsOpen] = useState(false);
  const {
    mutate: search,
    data: found = [],
    variables: searched,
    isPending,
    error,
  } = useSearchClientContacts();
  const input = useRef<HTMLInputElement>(null);
  const wanted = text.trim();

  useEffect(() => {
    if (!wanted) return;
    const pause = setTimeout(() => search(wanted), PAUSE_MS);
    return () => clearTimeout(pause);
  }, [wanted, search]);

  function pick(contact: ClientContactSearchResult) {
    input.current?.focus();
    setText("");
    setIsOpen(false);
    onPick(contact);
  }

  const note = () => {
    if (isPending || searched !== wanted) return "Searching…";
    if (error) return describe(error);
    return found.length === 0 && "No matches.";
  };

  return (
    <Popover.Root open={isOpen && wanted !== ""} onOpenChange={setIsOpen}>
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
            // It would save the contact that is being typed.
            onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
            onChange={(event) => {
              setText(event.target.value);
              setIsOpen(true);
            }}
          />
        </Popover.Anchor>
      </div>
      {/* Within the dialog, not in a portal: a dialog lets nothing outside it scroll. */}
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
        {note() ? (
          <p role="status" className="px-2 py-1.5 text-faint">
            {note()}
          </p>
        ) : (
          found.map((contact) => (
            <button
              key={contact.id}
              type="button"
              onClick={() => pick(contact)}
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
