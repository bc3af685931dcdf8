import { type LucideIcon, X } from "lucide-react";
import { Dialog as Primitive } from "radix-ui";
import { type ReactNode, useRef } from "react";
import { cn } from "@/ui/kit/cn";
import type { HueName } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";
import { RoundButton } from "@/ui/kit/RoundButton";
import { useHeldInput, useLeaving } from "./leaving";
import { Modal } from "./Modal";
import { useKeptFocus } from "./useKeptFocus";

const HEADER_TONE = {
  white: "pb-3",
  gray: "border-faint border-b bg-tint pb-4",
  blue: "border-brand-tint border-b bg-brand-tint pb-4",
  dark: "border-chrome border-b bg-chrome pb-4",
};

export interface DialogProps {
  /** Called when the user wants to close it. To refuse, go on drawing it. */
  onClose: () => void;
  /** While its change is being saved, the user can't close it. */
  isSaving?: boolean;
  title: string;
  subtitle?: string;
  width?: number;
  headerTone?: keyof typeof HEADER_TONE;
  headerExtra?: ReactNode;
  footer?: ReactNode;
  /** Whether the user would lose something: then a press beside the dialog doesn't close it, and Escape and `leaveFor` ask. */
  holdsInput: boolean;
  icon?: LucideIcon;
  hue?: HueName;
  /** Its parts lie side by side, up to its edges, and scroll each by itself. */
  hasPanes?: boolean;
  children: ReactNode;
}

/** It is open while it exists: `{isAdding && <Dialog onClose={() => setIsAdding(false)} … />}`. */
export function Dialog({
  onClose,
  isSaving = false,
  title,
  subtitle,
  width = 560,
  headerTone = "white",
  headerExtra,
  footer,
  holdsInput,
  icon,
  hue = "blue",
  hasPanes = false,
  children,
}: DialogProps) {
  const isDark = headerTone === "dark";
  const close = () => isSaving || onClose();
  useHeldInput(holdsInput, close);
  const buttons = useRef<HTMLElement>(null);
  // The main one, or else the last one. Each step may bring another.
  const keptFocus = useKeptFocus(
    () =>
      buttons.current?.querySelector<HTMLElement>("[data-primary]:enabled") ??
      Array.from(buttons.current?.querySelectorAll<HTMLElement>("button:enabled") ?? []).at(-1),
  );
  return (
    <Modal
      onClose={close}
      onPointerDownOutside={(event) => holdsInput && event.preventDefault()}
      // Users press Escape out of habit, for example to dismiss a suggestion.
      onEscapeKeyDown={(event) => {
        if (!holdsInput || isSaving) return;
        event.preventDefault();
        useLeaving.setState({ leave: onClose, typedIn: "the open dialog" });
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
      {/* The scroll bar's room comes out of the right padding. */}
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
          ref={buttons}
          {...keptFocus}
          className="flex shrink-0 justify-end gap-2 border-faint border-t px-6 py-3"
        >
          {footer}
        </footer>
      )}
    </Modal>
  );
}
