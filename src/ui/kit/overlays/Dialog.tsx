import { type LucideIcon, X } from "lucide-react";
import { Dialog as Primitive } from "radix-ui";
import { type ReactNode, useRef } from "react";
import { cn } from "@/ui/kit/cn";
import type { HueName } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";
import { RoundButton } from "@/ui/kit/RoundButton";
import { useLeaveGuard, usePendingLeave } from "./confirmLeave";
import { Modal } from "./Modal";
import { useFocusFallback } from "./useFocusFallback";

const HEADER_TONE = {
  white: "pb-3",
  gray: "border-faint border-b bg-tint pb-4",
  blue: "border-brand-tint border-b bg-brand-tint pb-4",
  dark: "border-chrome border-b bg-chrome pb-4",
};

export interface DialogProps {
  /** Called when the user wants to close the dialog. It stays open until the owner stops rendering it. */
  onClose: () => void;
  /** While `isSaving` is true, the user can't close the dialog. */
  isSaving?: boolean;
  title: string;
  subtitle?: string;
  width?: number;
  headerTone?: keyof typeof HEADER_TONE;
  headerExtra?: ReactNode;
  footer?: ReactNode;
  /** If true, a click outside doesn't close the dialog, and Escape asks before the input is lost. */
  hasUnsavedInput: boolean;
  /** If true, Escape closes the dialog without a question, because the input wouldn't be lost. */
  closesOnEscape?: boolean;
  icon?: LucideIcon;
  hue?: HueName;
  /** For content of several panes side by side, which have their own padding and scroll separately. */
  hasPanes?: boolean;
  children: ReactNode;
}

/** The dialog is open while it's rendered: `{isAdding && <Dialog onClose={() => setIsAdding(false)} … />}`. */
export function Dialog({
  onClose,
  isSaving = false,
  title,
  subtitle,
  width = 560,
  headerTone = "white",
  headerExtra,
  footer,
  hasUnsavedInput,
  closesOnEscape = !hasUnsavedInput,
  icon,
  hue = "blue",
  hasPanes = false,
  children,
}: DialogProps) {
  const isDark = headerTone === "dark";
  const close = () => isSaving || onClose();
  useLeaveGuard(hasUnsavedInput, close);
  const footerRef = useRef<HTMLElement>(null);
  // When a focused button is removed, the primary button gets the focus, or else the last one.
  const focusFallback = useFocusFallback(
    () =>
      footerRef.current?.querySelector<HTMLElement>("[data-primary]:enabled") ??
      Array.from(footerRef.current?.querySelectorAll<HTMLElement>("button:enabled") ?? []).at(-1),
  );
  return (
    <Modal
      onClose={close}
      onPointerDownOutside={(event) => hasUnsavedInput && event.preventDefault()}
      // Users also press Escape to dismiss a suggestion, so the dialog doesn't close without a question.
      onEscapeKeyDown={(event) => {
        if (closesOnEscape || isSaving) return;
        event.preventDefault();
        usePendingLeave.setState({ leave: onClose, inputLocation: "the open dialog" });
      }}
      style={{ width }}
    >
      <header className={cn("flex shrink-0 items-center gap-3 px-6 pt-4", HEADER_TONE[headerTone])}>
        {icon && <IconTile icon={icon} hue={hue} size={40} />}
        <div className="min-w-0 flex-1">
          <Primitive.Title
            className={cn(
              "truncate font-bold text-title tracking-[-0.015em]",
              isDark ? "text-chrome" : "text-primary",
            )}
          >
            {title}
          </Primitive.Title>
          {subtitle && (
            <Primitive.Description className={cn("text-small", isDark ? "text-chrome-muted" : "text-subtle")}>
              {subtitle}
            </Primitive.Description>
          )}
        </div>
        {headerExtra}
        <RoundButton
          icon={X}
          size={32}
          surface={isDark ? "chrome" : "filled"}
          aria-label="Close"
          onClick={close}
        />
      </header>
      {/* The right padding is smaller, because the scroll bar has its own space. */}
      <div
        className={cn(
          "min-h-0 flex-1",
          hasPanes
            ? "flex border-faint border-t"
            : "overflow-y-auto pr-3.5 pb-4 pl-6 [scrollbar-gutter:stable]",
          !hasPanes && (headerTone === "white" ? "pt-1" : "pt-4"),
        )}
      >
        {children}
      </div>
      {footer && (
        <footer
          ref={footerRef}
          {...focusFallback}
          className="flex shrink-0 justify-end gap-2 border-faint border-t px-6 py-3"
        >
          {footer}
        </footer>
      )}
    </Modal>
  );
}
