import { Search } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { type ClientRecord, useClients } from "@/ui/data/clients";
import { Avatar } from "@/ui/kit/Avatar";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { Input } from "@/ui/kit/fields/Input";
import { Icon } from "@/ui/kit/Icon";
import { useKeptFocus } from "@/ui/kit/overlays/useKeptFocus";
import { RowsInSight } from "@/ui/kit/tables/RowsInSight";
import { businessInitials } from "@/ui/kit/words";
import { ClientsState } from "./ClientsState";

interface Shown {
  businessName: string;
  clientCode: string;
}

interface ClientChoiceProps {
  /** The chosen one. */
  client: Shown | undefined;
  onChoose: (clientId: string) => void;
  /** Whose it is can't be chosen, or not any more. */
  isFixed: boolean;
  placeholder: string;
  /** How many clients are offered before anything is typed. */
  offered?: number;
}

/** Whose a new record is: a search with its results, until one is chosen. */
export function ClientChoice({ client, onChoose, isFixed, placeholder, offered = 8 }: ClientChoiceProps) {
  const query = useClients();
  // Whoever changes his choice finds the same results again.
  const [text, setText] = useState("");
  const place = useRef<HTMLDivElement>(null);
  // Whoever has chosen by a key goes on from here, and who changes his choice types at once.
  const keptFocus = useKeptFocus(() => place.current?.querySelector<HTMLElement>("input, button"));
  if (client) {
    return (
      <div
        ref={place}
        {...keptFocus}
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

  const wanted = text.trim().toLowerCase();
  const isMeant = ({ businessName, clientCode }: ClientRecord) =>
    businessName.toLowerCase().includes(wanted) || clientCode.toLowerCase().includes(wanted);
  const found = wanted ? (query.data ?? []).filter(isMeant) : (query.data ?? []).slice(0, offered);
  return (
    <div ref={place} {...keptFocus}>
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
            // While a word of another script is being put together, Enter ends the word.
            if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
            // It would go on to the next step, or save.
            event.preventDefault();
            if (wanted && found.length > 0) onChoose(found[0].id);
          }}
          onChange={(event) => setText(event.target.value)}
        />
      </div>
      <div key={wanted} className="mt-1 max-h-50 overflow-y-auto rounded-control border border-faint p-1">
        {/* One letter may find thousands. */}
        <table className="w-full table-fixed">
          <RowsInSight rows={found} headRows={0}>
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
          </RowsInSight>
        </table>
        {found.length === 0 && (
          <ClientsState query={query}>
            <p role="status" className="px-2 py-1.5 text-faint">
              No client matches "{text}".
            </p>
          </ClientsState>
        )}
      </div>
    </div>
  );
}

const ClientLine = ({ businessName, clientCode, children }: Shown & { children?: ReactNode }) => (
  <>
    <Avatar size={32} shape="square" initials={businessInitials(businessName)} />
    <span className="truncate font-semibold text-primary">{businessName}</span>
    <span className="shrink-0 font-mono text-faint text-small">{clientCode}</span>
    {children}
  </>
);
