import type { ComponentType } from "react";
import { MODULE_META } from "@/ui/navigation/modules";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useFocusOnNavigation } from "@/ui/navigation/useFocusOnNavigation";
import { TabIdContext } from "@/ui/navigation/useTabState";
import { moduleOf, type ViewDescriptor, type ViewKind } from "@/ui/navigation/views";
import { ComingSoon } from "./ComingSoon";
import { PageHeader } from "./PageHeader";
import { ScreenErrorBoundary } from "./ScreenErrorBoundary";
import { SCREENS } from "./screens";

/** Renders the screen of the active tab. The other tabs aren't rendered, but the shell store keeps their state. */
export function ViewRouter() {
  const tab = useShellStore(({ tabs, activeTabId }) => tabs.find(({ id }) => id === activeTabId));
  // Another client, or another filter of the activity log, gets a new screen without the previous one's state.
  const viewKey = JSON.stringify(tab?.view);
  const main = useFocusOnNavigation<HTMLElement>(viewKey);
  if (!tab) return null;
  return (
    <main
      ref={main}
      tabIndex={-1}
      aria-label={tab.title}
      // If the screen has a heading, the focus ring is around the heading.
      className="flex min-h-0 flex-1 flex-col -outline-offset-2 focus-visible:has-[h1]:outline-none focus-visible:[&_h1]:rounded-control focus-visible:[&_h1]:outline-2 focus-visible:[&_h1]:outline-brand focus-visible:[&_h1]:outline-offset-1"
    >
      <PageHeader />
      <TabIdContext value={tab.id}>
        <ScreenErrorBoundary key={viewKey}>
          <ActiveView view={tab.view} />
        </ScreenErrorBoundary>
      </TabIdContext>
    </main>
  );
}

function ActiveView({ view }: { view: ViewDescriptor }) {
  const Screen = (SCREENS as Partial<Record<ViewKind, ComponentType<ViewDescriptor>>>)[view.kind];
  if (Screen) return <Screen {...view} />;
  const { label, icon } = MODULE_META[moduleOf(view)];
  return <ComingSoon title={label} icon={icon} />;
}
