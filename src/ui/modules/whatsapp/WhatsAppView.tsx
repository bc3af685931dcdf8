import { LogOut, RotateCw } from "lucide-react";
import { useRef, useState } from "react";
import { useAuthStore, usePermissions } from "@/ui/data/authStore";
import { EmptyState } from "@/ui/kit/EmptyState";
import { IconButton } from "@/ui/kit/IconButton";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";
import { MODULE_META } from "@/ui/navigation/modules";
import { useWhatsAppPlacement } from "./useWhatsAppPlacement";

/** Reserves an area for WhatsApp Web, which the main process shows in a view of its own. */
export function WhatsAppView() {
  const userId = useAuthStore((store) => store.userId);
  const { can, isModuleEnabled } = usePermissions();
  const isAvailable = can("whatsapp", "view") && isModuleEnabled("whatsapp");
  const [isUnlinking, setIsUnlinking] = useState(false);
  const viewArea = useRef<HTMLDivElement>(null);
  useWhatsAppPlacement(viewArea, isAvailable ? userId : undefined);

  if (!isAvailable) {
    return (
      <div className="grid min-h-0 flex-1 place-items-center overflow-auto">
        <EmptyState
          size="lg"
          icon={MODULE_META.whatsapp.icon}
          title="WhatsApp isn't available"
          description="It's switched off for your firm, or your role doesn't include it. Ask an admin to enable it."
        />
      </div>
    );
  }
  return (
    <>
      <div className="flex h-9 shrink-0 items-center justify-end gap-1 border-faint border-b bg-card px-5 narrow:px-4">
        <IconButton icon={RotateCw} title="Reload WhatsApp" onClick={() => window.api.whatsapp.reload()} />
        <IconButton icon={LogOut} title="Unlink this computer" onClick={() => setIsUnlinking(true)} />
      </div>
      <div ref={viewArea} className="min-h-0 flex-1 bg-header" />
      {isUnlinking && (
        <ConfirmDialog
          onClose={() => setIsUnlinking(false)}
          title="Unlink WhatsApp"
          description="This logs this computer out of WhatsApp. Your chats stay on your phone; scan the QR code again to reconnect."
          confirmLabel="Unlink"
          tone="danger"
          onConfirm={() => window.api.whatsapp.unlink()}
        />
      )}
    </>
  );
}
