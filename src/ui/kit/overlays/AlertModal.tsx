import type { LucideIcon } from "lucide-react";
import { Dialog } from "radix-ui";
import type { ReactNode, Ref } from "react";
import type { HueName } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";
import { Modal } from "./Modal";

interface AlertModalProps {
  ref?: Ref<HTMLDivElement>;
  icon: LucideIcon;
  hue: HueName;
  title: string;
  description: string;
  /** Without `onClose`, the user can't close the modal. */
  onClose?: () => void;
  /** Usually the buttons. */
  children?: ReactNode;
}

/** A short message that blocks the rest of the window. */
export function AlertModal({ ref, icon, hue, title, description, onClose, children }: AlertModalProps) {
  return (
    <Modal
      ref={ref}
      role="alertdialog"
      onClose={() => onClose?.()}
      className="w-100 items-center overflow-y-auto p-6 text-center"
    >
      <IconTile icon={icon} hue={hue} size={56} shape="circle" />
      <Dialog.Title className="mt-4 font-bold text-primary text-title tracking-[-0.015em]">
        {title}
      </Dialog.Title>
      <Dialog.Description className="mt-1 text-subtle wrap-anywhere">{description}</Dialog.Description>
      {children}
    </Modal>
  );
}
