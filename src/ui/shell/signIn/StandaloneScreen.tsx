import type { ReactNode } from "react";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import kavloLogo from "@/ui/shell/kavlo-logo.png";
import { TitleBar } from "@/ui/shell/TitleBar";

interface StandaloneScreenProps {
  /** Shown to the left of the form. */
  sidePanel?: ReactNode;
  className?: string;
  children: ReactNode;
}

/** The layout of screens without navigation, such as sign-in and registration. */
export const StandaloneScreen = ({ sidePanel, className, children }: StandaloneScreenProps) => (
  <div className="flex h-full flex-col">
    <TitleBar showMenuBar={false} />
    <main data-page className={cn("grid min-h-0 flex-1 bg-card", !!sidePanel && "grid-cols-[3fr_2fr]")}>
      {sidePanel}
      <div className="grid min-w-0 items-center-safe justify-items-center overflow-y-auto p-6">
        <div className={cn("flex w-full max-w-105 flex-col", className)}>
          <div className="mb-8 flex items-center gap-[11px] short:mb-5">
            <img src={kavloLogo} alt="Kavlo" className="size-8" />
            <span aria-hidden className="font-bold text-figure text-primary tracking-[-0.02em]">
              Kavlo
            </span>
          </div>
          {children}
        </div>
      </div>
    </main>
  </div>
);

export const ScreenHeading = ({ title, children }: { title: string; children: ReactNode }) => (
  <>
    <h1 className="font-bold text-page text-primary tracking-[-0.02em]">{title}</h1>
    <p className="mt-1 text-subtle wrap-anywhere">{children}</p>
  </>
);

interface ScreenFooterProps {
  question: string;
  linkText: string;
  onClick: () => void;
}

/** Links sign-in and registration to each other. */
export const ScreenFooter = ({ question, linkText, onClick }: ScreenFooterProps) => (
  <footer className="mt-5 flex items-center justify-center text-subtle">
    {question}
    <Button variant="link" className="-ml-2 text-base!" onClick={onClick}>
      {linkText}
    </Button>
  </footer>
);
