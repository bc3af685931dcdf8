import { Plus } from "lucide-react";
import type { EmailAccount } from "@/contract/emailAccounts";
import { cn } from "@/ui/kit/cn";
import { GmailIcon } from "@/ui/kit/GmailIcon";
import { RoundButton } from "@/ui/kit/RoundButton";

interface AccountStripProps {
  accounts: EmailAccount[];
  activeId?: string;
  onSelect: (id: string) => void;
  onConnect: () => void;
}

export const AccountStrip = ({ accounts, activeId, onSelect, onConnect }: AccountStripProps) => (
  <div className="flex h-12 shrink-0 items-center gap-2 overflow-x-auto border-faint border-b bg-tint px-5 short:h-10">
    {accounts.map(({ id, emailAddress }) => (
      <button
        key={id}
        type="button"
        title={emailAddress}
        aria-pressed={id === activeId}
        onClick={() => onSelect(id)}
        className={cn(
          "flex h-7.5 max-w-68 shrink-0 items-center gap-2 rounded-full border px-3 text-control",
          id === activeId
            ? "border-popover bg-card font-semibold text-primary"
            : "border-input border-dashed text-subtle hover:bg-search",
        )}
      >
        <GmailIcon className="w-3.75 shrink-0" />
        <span className="truncate">{emailAddress}</span>
      </button>
    ))}
    <RoundButton
      icon={Plus}
      size={30}
      iconSize={15}
      title="Connect another account"
      aria-label="Connect another account"
      onClick={onConnect}
    />
  </div>
);
