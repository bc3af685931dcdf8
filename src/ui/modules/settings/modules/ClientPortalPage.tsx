import { Globe } from "lucide-react";
import { useId } from "react";
import { PORTAL_TAB_CATALOG } from "@/contract/constants/portal";
import type { PortalTabAccess } from "@/contract/constants/settings";
import { useSetting, useSettingQuery } from "@/ui/data/settings";
import { Badge } from "@/ui/kit/Badge";
import { cn } from "@/ui/kit/cn";
import { ToggleSwitch } from "@/ui/kit/fields/ToggleSwitch";
import { HUES, hueFor } from "@/ui/kit/hues";
import { changeSettingOrShowError } from "@/ui/modules/settings/changeSettingOrShowError";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { QueryState } from "@/ui/records/QueryState";

const DEFAULT_ACCESS: PortalTabAccess = Object.fromEntries(
  PORTAL_TAB_CATALOG.map(({ id, defaultEnabled }) => [id, defaultEnabled]),
);

/** Switches the tabs of the client portal on and off. */
export function ClientPortalPage() {
  const access = useSetting("client_portal.access") ?? DEFAULT_ACCESS;
  return (
    <QueryState query={useSettingQuery("client_portal.access")} noun="the client portal">
      <SettingsCard
        title="Client Portal Modules"
        subtitle="Choose what your clients can see when they sign in to the client portal."
        icon={Globe}
        hue="blue"
      >
        <ul>
          {PORTAL_TAB_CATALOG.map((tab) => (
            <PortalTab key={tab.id} tab={tab} isOn={access[tab.id] ?? false} />
          ))}
        </ul>
      </SettingsCard>
    </QueryState>
  );
}

function PortalTab({ tab, isOn }: { tab: (typeof PORTAL_TAB_CATALOG)[number]; isOn: boolean }) {
  const id = useId();
  return (
    <li className="flex h-11 items-center gap-3 border-faintest px-3.5 not-last:border-b hover:bg-tint">
      <span className={cn("size-2 shrink-0 rounded-full", HUES[hueFor(tab.id)].solid)} />
      <label htmlFor={id} className="font-semibold text-primary">
        {tab.label}
      </label>
      {!tab.implemented && <Badge>Coming soon</Badge>}
      <ToggleSwitch
        size="sm"
        id={id}
        className="ml-auto"
        checked={isOn}
        onCheckedChange={(next) =>
          changeSettingOrShowError("client_portal.access", (stored) => ({
            ...(stored ?? DEFAULT_ACCESS),
            [tab.id]: next,
          }))
        }
      />
    </li>
  );
}
