import { Trash2 } from "lucide-react";
import { useState } from "react";
import { usePermissions } from "@/ui/data/authStore";
import { useDeleteNotice } from "@/ui/data/notices";
import { IconButton } from "@/ui/kit/IconButton";
import { ConfirmDialog } from "@/ui/kit/overlays/ConfirmDialog";

/** Asks first. Only whoever may delete notices sees it. */
export function DeleteNoticeButton({ id }: { id: string }) {
  const [isAsking, setIsAsking] = useState(false);
  const remove = useDeleteNotice().mutateAsync;
  if (!usePermissions().can("noticeManagement", "delete")) return null;
  return (
    <>
      <IconButton icon={Trash2} className="ml-auto" title="Delete notice" onClick={() => setIsAsking(true)} />
      {isAsking && (
        <ConfirmDialog
          onClose={() => setIsAsking(false)}
          tone="danger"
          title="Delete notice"
          description="Are you sure you want to delete this notice? This can't be undone."
          confirmLabel="Delete"
          errorTitle="Could not delete notice"
          onConfirm={() => remove(id)}
        />
      )}
    </>
  );
}
