import { Check } from "lucide-react";
import { useState } from "react";
import type { ClientContact } from "@/contract/clientContacts";
import { useClientContactsList } from "@/ui/data/clientContacts";
import { Avatar } from "@/ui/kit/Avatar";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { formatMobile, fullName, nameInitials } from "@/ui/kit/text";
import { AddContactDialog } from "@/ui/modules/clients/page/AddContactDialog";
import { QueryState } from "@/ui/records/QueryState";
import { ChoiceCard } from "./ChoiceCard";

interface HolderPickerProps {
  clientId: string;
  holder: ClientContact | undefined;
  onChoose: (holder: ClientContact | undefined) => void;
}

/** Selects the client's contact who holds the DSC. If the client has no contacts, the user can add one. */
export function HolderPicker({ clientId, holder, onChoose }: HolderPickerProps) {
  const query = useClientContactsList(clientId);
  const [isAdding, setIsAdding] = useState(false);
  return (
    <section className="mt-4">
      <h3 className="mb-2 font-semibold text-primary">
        Select Holder
        <span className="ml-2 font-normal text-small text-subtle">
          optional — you can type a name instead
        </span>
      </h3>
      {query.data?.length ? (
        <div className="grid grid-cols-2 gap-3">
          {query.data.map((contact) => {
            const isSelected = contact.id === holder?.id;
            return (
              <ChoiceCard
                key={contact.id}
                isSelected={isSelected}
                onClick={() => onChoose(isSelected ? undefined : contact)}
                leading={<Avatar size={28} initials={nameInitials(contact)} />}
                title={fullName(contact)}
                lines={[contact.email, contact.mobile && formatMobile(contact.mobile)]}
              >
                <span
                  className={cn(
                    "grid size-4 shrink-0 place-items-center rounded-[4px] border-[1.5px]",
                    isSelected ? "border-brand bg-brand text-on-brand" : "border-input bg-card",
                  )}
                >
                  {isSelected && <Icon icon={Check} size={11} />}
                </span>
              </ChoiceCard>
            );
          })}
        </div>
      ) : (
        <QueryState query={query} noun="contacts">
          <div className="flex items-center justify-between gap-3 rounded-control border border-faint px-3 py-2.5">
            This client has no contacts on file yet.
            <Button size="sm" onClick={() => setIsAdding(true)}>
              + Add Contact
            </Button>
          </div>
        </QueryState>
      )}
      {isAdding && (
        <AddContactDialog clientId={clientId} onClose={() => setIsAdding(false)} onSaved={onChoose} />
      )}
    </section>
  );
}
