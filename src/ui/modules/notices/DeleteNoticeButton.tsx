import { Trash2 } from "lucide-react";
import { useState } from "react";
import { usePermissions } from "@/ui/data/authStore";
import { useDeleteNotice } from "@/ui/data/notices";
import { IconButton } from "@/ui/kit/IconButton";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";

/** Renders nothing if the user may not delete notices. */
export function DeleteNoticeButton({ id }: { id: string }) {
  const [isConfirming, setIsConfirming] = useState(false);
  const deleteNotice = useDeleteNotice().mutateAsync;
  if (!usePermissions().can("noticeManagement", "delete")) return null;
  return (
    <>
      <IconButton
        icon={Trash2}
        className="ml-auto"
        title="Delete notice"
        onClick={() => setIsConfirming(true)}
      />
      {isConfirming && (
        <ConfirmDialog
          onClose={() => setIsConfirming(false)}
          tone="danger"
          title="Delete notice"
          description="Are you sure you want to delete this notice? This can't be undone."
          confirmLabel="Delete"
          errorTitle="Could not delete notice"
          onConfirm={() => deleteNotice(id)}
        />
      )}
    </>
  );
}
