import { Search } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { type ClientRecord, useClients } from "@/ui/data/clients";
import { Avatar } from "@/ui/kit/Avatar";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { Input } from "@/ui/kit/fields/Input";
import { Icon } from "@/ui/kit/Icon";
import { useFocusFallback } from "@/ui/kit/overlays/useFocusFallback";
import { VirtualRows } from "@/ui/kit/tables/VirtualRows";
import { businessInitials } from "@/ui/kit/text";
import { ClientsQueryState } from "./ClientsQueryState";

interface ClientNameAndCode {
  businessName: string;
  clientCode: string;
}

interface ClientPickerProps {
  /** The chosen client. */
  client: ClientNameAndCode | undefined;
  onChoose: (clientId: string) => void;
  /** Whether the chosen client can't be changed. */
  isFixed: boolean;
  placeholder: string;
  /** The number of clients that are listed before the user types. */
  initialResultCount?: number;
}

/** A search for the client of a new record. Once a client is chosen, it is shown instead. */
export function ClientPicker({
  client,
  onChoose,
  isFixed,
  placeholder,
  initialResultCount = 8,
}: ClientPickerProps) {
  const query = useClients();
  // Kept while a client is chosen: after a click on "Change", the same results are shown again.
  const [text, setText] = useState("");
  const container = useRef<HTMLDivElement>(null);
  // The focused button disappears with each choice. The focus then moves to "Change", or back to the search field.
  const focusFallback = useFocusFallback(() =>
    container.current?.querySelector<HTMLElement>("input, button"),
  );
  if (client) {
    return (
      <div
        ref={container}
        {...focusFallback}
        className="flex items-center gap-3 rounded-control border border-brand-tint bg-brand-tint px-3 py-2"
      >
        <ClientLine {...client}>
          <Badge variant="brand" className="bg-card">
            Selected
          </Badge>
        </ClientLine>
        {!isFixed && (
          <Button variant="link" size="sm" className="ml-auto" onClick={() => onChoose("")}>
            Change
          </Button>
        )}
      </div>
    );
  }

  const searchText = text.trim().toLowerCase();
  const matchesSearch = ({ businessName, clientCode }: ClientRecord) =>
    businessName.toLowerCase().includes(searchText) || clientCode.toLowerCase().includes(searchText);
  const matchingClients = searchText
    ? (query.data ?? []).filter(matchesSearch)
    : (query.data ?? []).slice(0, initialResultCount);
  return (
    <div ref={container} {...focusFallback}>
      <div className="relative">
        <Icon
          icon={Search}
          size={15}
          color="faint"
          className="pointer-events-none absolute top-2.5 left-2.75"
        />
        <Input
          aria-label="Search client"
          placeholder={placeholder}
          autoComplete="off"
          className="pl-8.5"
          value={text}
          onKeyDown={(event) => {
            // With an input method editor, Enter only completes the word.
            if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
            // Enter would also submit the surrounding form.
            event.preventDefault();
            if (searchText && matchingClients.length > 0) onChoose(matchingClients[0].id);
          }}
          onChange={(event) => setText(event.target.value)}
        />
      </div>
      <div key={searchText} className="mt-1 max-h-50 overflow-y-auto rounded-control border border-faint p-1">
        {/* A single letter may match thousands of clients. */}
        <table className="w-full table-fixed">
          <VirtualRows rows={matchingClients} headerRowCount={0}>
            {({ id, businessName, clientCode }) => (
              <td className="p-0">
                <button
                  type="button"
                  className="flex w-full items-center gap-3 rounded-[6px] px-2 py-1.5 text-left hover:bg-header focus-visible:bg-header focus-visible:-outline-offset-2"
                  onClick={() => onChoose(id)}
                >
                  <ClientLine businessName={businessName} clientCode={clientCode} />
                </button>
              </td>
            )}
          </VirtualRows>
        </table>
        {matchingClients.length === 0 && (
          <ClientsQueryState query={query}>
            <p role="status" className="px-2 py-1.5 text-faint">
              No client matches "{text}".
            </p>
          </ClientsQueryState>
        )}
      </div>
    </div>
  );
}

const ClientLine = ({ businessName, clientCode, children }: ClientNameAndCode & { children?: ReactNode }) => (
  <>
    <Avatar size={32} shape="square" initials={businessInitials(businessName)} />
    <span className="truncate font-semibold text-primary">{businessName}</span>
    <span className="shrink-0 font-mono text-faint text-small">{clientCode}</span>
    {children}
  </>
);
