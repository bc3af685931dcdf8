import { ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { Icon } from "@/ui/kit/Icon";
import { MODULE_META } from "@/ui/navigation/modules";
import { usePageActionsSlot } from "@/ui/navigation/PageActions";
import { openModule, useShellStore } from "@/ui/navigation/shellStore";
import { MODULE_DEFAULT_VIEW, moduleOf, type ViewKind } from "@/ui/navigation/views";

/** These screens use the whole view area, and have their own headings. */
const HEADERLESS: readonly ViewKind[] = ["home", "chat", "whatsapp", "email", "calendar"];

/** The breadcrumb. A module's landing view also has its heading and buttons here. */
export function PageHeader() {
  const tab = useShellStore(({ tabs, activeTabId }) => tabs.find(({ id }) => id === activeTabId));
  const setActionsSlot = usePageActionsSlot((store) => store.setEl);
  if (!tab || HEADERLESS.includes(tab.view.kind)) return null;

  const module = moduleOf(tab.view);
  const { label } = MODULE_META[module];
  const isLanding = MODULE_DEFAULT_VIEW[module].kind === tab.view.kind;
  return (
    <header className="shrink-0 px-5 pt-4 narrow:px-4 short:pt-2">
      <nav aria-label="Breadcrumb" className="flex items-center gap-1 text-small text-subtle leading-5">
        <BreadcrumbButton onClick={() => openModule("home")}>Home</BreadcrumbButton>
        <Icon icon={ChevronRight} size={12} color="ghost" />
        {!isLanding && (
          <>
            <BreadcrumbButton onClick={() => openModule(module)}>{label}</BreadcrumbButton>
            <Icon icon={ChevronRight} size={12} color="ghost" />
          </>
        )}
        <span aria-current="page" title={isLanding ? undefined : tab.title} className="truncate text-fainter">
          {isLanding ? label : tab.title}
        </span>
      </nav>
      {isLanding && (
        <div className="flex min-h-9 items-center justify-between gap-4">
          <h1 className="font-bold text-page text-primary tracking-[-0.02em] short:text-[20px] short:leading-7">
            {label}
          </h1>
          <div ref={setActionsSlot} className="flex flex-wrap items-center justify-end gap-2" />
        </div>
      )}
    </header>
  );
}

const BreadcrumbButton = ({ onClick, children }: { onClick: () => void; children: ReactNode }) => (
  <button type="button" className="shrink-0 hover:text-primary hover:underline" onClick={onClick}>
    {children}
  </button>
);
