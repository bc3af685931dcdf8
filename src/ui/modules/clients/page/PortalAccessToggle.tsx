import { useId } from "react";
import type { ClientContact } from "@/contract/clientContacts";
import { useUpdateClientContact } from "@/ui/data/clientContacts";
import { ToggleSwitch } from "@/ui/kit/ToggleSwitch";
import { tellFailure, useToastStore } from "@/ui/kit/toastStore";

/** Lets a contact into the client portal, where the e-mail address is the name to sign in with. */
export function PortalAccessToggle({ contact }: { contact: ClientContact }) {
  const switchId = useId();
  const update = useUpdateClientContact();

  async function change(hasPortalAccess: boolean) {
    try {
      await update.mutateAsync({ id: contact.id, hasPortalAccess });
      useToastStore.getState().push({
        tone: "success",
        ...(hasPortalAccess
          ? {
              title: "Portal access granted",
              body: `${contact.email} can now sign in to the client portal.`,
            }
          : { title: "Portal access revoked" }),
      });
    } catch (error) {
      tellFailure("Could not update portal access", error);
    }
  }

  return (
    <label
      htmlFor={switchId}
      className="flex shrink-0 items-center gap-2 text-faint"
      title={contact.email ? undefined : "Add an email to enable portal access"}
    >
      <ToggleSwitch
        id={switchId}
        size="sm"
        aria-label="Client Portal Access"
        checked={contact.hasPortalAccess}
        disabled={!contact.email || update.isPending}
        onCheckedChange={change}
      />
      Portal access
    </label>
  );
}
