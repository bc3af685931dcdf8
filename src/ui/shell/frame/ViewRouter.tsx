import type { ComponentType } from "react";
import { MODULE_META } from "@/ui/navigation/modules";
import { useShellStore } from "@/ui/navigation/shellStore";
import { TabIdContext } from "@/ui/navigation/useTabState";
import { moduleOf, type ViewDescriptor } from "@/ui/navigation/views";
import { ComingSoon } from "./ComingSoon";
import { ScreenBoundary } from "./ScreenBoundary";
import { SCREENS } from "./screens";

/** The screen of the active navigation entry. Those of the others are gone; the shell keeps what they left behind. */
export function ViewRouter() {
  const tab = useShellStore(({ tabs, activeTabId }) => tabs.find(({ id }) => id === activeTabId));
  if (!tab) return null;
  return (
    <TabIdContext value={tab.id}>
      {/* Two clients, or one log asked for two modules, never share what a screen keeps to itself. */}
      <ScreenBoundary key={JSON.stringify(tab.view)}>
        <ActiveView view={tab.view} />
      </ScreenBoundary>
    </TabIdContext>
  );
}

function ActiveView({ view }: { view: ViewDescriptor }) {
  const Screen = SCREENS[view.kind] as ComponentType<ViewDescriptor> | undefined;
  if (Screen) return <Screen {...view} />;
  const { label, icon } = MODULE_META[moduleOf(view)];
  return <ComingSoon title={label} icon={icon} />;
}
