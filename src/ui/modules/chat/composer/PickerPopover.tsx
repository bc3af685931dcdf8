import type { ReactNode } from "react";

interface PickerPopoverProps {
  label: string;
  onClose: () => void;
  children: ReactNode;
}

/** Opens above the message field. A click outside only closes it. */
export const PickerPopover = ({ label, onClose, children }: PickerPopoverProps) => (
  <>
    <div aria-hidden className="fixed inset-0 z-10" onClick={onClose} />
    <section
      aria-label={label}
      className="absolute bottom-full left-0 z-10 mb-2 w-84 max-w-full rounded-card border border-popover bg-card p-2 shadow-popover"
    >
      {children}
    </section>
  </>
);
