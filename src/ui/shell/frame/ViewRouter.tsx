import type { ComponentType } from "react";
import { MODULE_META } from "@/ui/navigation/modules";
import { useShellStore } from "@/ui/navigation/shellStore";
import { useFocusOnNavigation } from "@/ui/navigation/useFocusOnNavigation";
import { TabIdContext } from "@/ui/navigation/useTabState";
import { moduleOf, type ViewDescriptor, type ViewKind } from "@/ui/navigation/views";
import { ComingSoon } from "./ComingSoon";
import { PageHeader } from "./PageHeader";
import { ScreenBoundary } from "./ScreenBoundary";
import { SCREENS } from "./screens";

/** The screen of the active navigation entry. Those of the others are gone; the shell keeps what they left behind. */
export function ViewRouter() {
  const tab = useShellStore(({ tabs, activeTabId }) => tabs.find(({ id }) => id === activeTabId));
  // Two clients, or one log asked for two modules, never share what a screen keeps to itself.
  const place = JSON.stringify(tab?.view);
  const main = useFocusOnNavigation<HTMLElement>(place);
  if (!tab) return null;
  return (
    <main
      ref={main}
      tabIndex={-1}
      aria-label={tab.title}
      // Its heading, if it has one, shows that it has the focus.
      className="flex min-h-0 flex-1 flex-col -outline-offset-2 focus-visible:has-[h1]:outline-none focus-visible:[&_h1]:rounded-control focus-visible:[&_h1]:outline-2 focus-visible:[&_h1]:outline-brand focus-visible:[&_h1]:outline-offset-1"
    >
      <PageHeader />
      <TabIdContext value={tab.id}>
        <ScreenBoundary key={place}>
          <ActiveView view={tab.view} />
        </ScreenBoundary>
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
