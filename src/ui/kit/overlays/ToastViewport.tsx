import { CircleCheck, CircleX, Info, type LucideIcon, TriangleAlert, X } from "lucide-react";
import { type FocusEvent, type RefObject, useRef } from "react";
import { cn } from "@/ui/kit/cn";
import { HUES, type HueName } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";
import { RoundButton } from "@/ui/kit/RoundButton";
import { AUTO_DISMISS_MS, type Toast, useToastStore } from "./toastStore";
import { useFocusFallback } from "./useFocusFallback";
import { useFreeCorner } from "./useFreeCorner";

const TONE: Record<Toast["tone"], { icon: LucideIcon; hue: HueName }> = {
  success: { icon: CircleCheck, hue: "green" },
  warning: { icon: TriangleAlert, hue: "amber" },
  danger: { icon: CircleX, hue: "red" },
  info: { icon: Info, hue: "blue" },
};

function ToastCard({ id, title, body, tone, isPersistent }: Toast) {
  const dismiss = useToastStore((store) => store.dismiss);
  const { icon, hue } = TONE[tone];
  return (
    <div
      role="status"
      className="pointer-events-auto relative flex items-center gap-3 overflow-hidden rounded-card border border-popover bg-card px-3 pt-3 pb-[15px] shadow-popover motion-safe:animate-appear"
    >
      <IconTile icon={icon} hue={hue} shape="circle" />
      <div className="min-w-0 flex-1 wrap-anywhere">
        <p className="font-semibold text-primary leading-4.5">{title}</p>
        {body && <p className="whitespace-pre-line text-small text-subtle">{body}</p>}
      </div>
      <RoundButton
        icon={X}
        size={26}
        iconSize={14}
        surface="bare"
        aria-label="Dismiss"
        className="self-start"
        // A click on this button must not take the focus from a field.
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => dismiss(id)}
      />
      {!isPersistent && (
        <span
          className={cn("absolute inset-x-0 bottom-0 h-[3px] origin-left animate-run-out", HUES[hue].solid)}
          style={{ animationDuration: `${AUTO_DISMISS_MS}ms` }}
        />
      )}
    </div>
  );
}

/**
 * When a focused toast disappears, moves the focus to the next toast. After the last toast, moves it back to the
 * element that had it before.
 */
function useToastFocus(column: RefObject<HTMLElement | null>) {
  const previousFocus = useRef<HTMLElement | null>(null);
  const { onFocus, onBlur } = useFocusFallback(() => {
    const fallback = previousFocus.current?.isConnected
      ? previousFocus.current
      : document.querySelector("main");
    return column.current?.querySelector("button") ?? fallback;
  });
  const enter = ({ relatedTarget }: FocusEvent) => {
    onFocus();
    // `relatedTarget` is null if the focus comes from a toast that has just disappeared.
    if (relatedTarget instanceof HTMLElement && !column.current?.contains(relatedTarget))
      previousFocus.current = relatedTarget;
  };
  return { onFocus: enter, onBlur };
}

export function ToastViewport() {
  const toasts = useToastStore((store) => store.toasts);
  const column = useRef<HTMLDivElement>(null);
  useFreeCorner(column, toasts.length > 0);
  return (
    // This element exists even without toasts, because screen readers only announce additions to a region that they
    // know.
    <div
      ref={column}
      aria-live="polite"
      className="pointer-events-none fixed right-5 bottom-5 z-20 flex w-90 flex-col gap-2.5"
      // Otherwise an open dialog or menu would close, as with any click outside of it.
      onPointerDown={(event) => event.stopPropagation()}
      {...useToastFocus(column)}
    >
      {toasts.map((toast) => (
        <ToastCard key={toast.id} {...toast} />
      ))}
    </div>
  );
}
