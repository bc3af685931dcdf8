import { LayoutGrid } from "lucide-react";
import { useId } from "react";
import { TOGGLEABLE_MODULES } from "@/contract/constants/permissions";
import { useSetting, useSettingQuery } from "@/ui/data/settings";
import { ToggleSwitch } from "@/ui/kit/fields/ToggleSwitch";
import { hueFor } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";
import { changeSettingOrShowError } from "@/ui/modules/settings/changeSettingOrShowError";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { MODULE_META } from "@/ui/navigation/modules";
import { QueryState } from "@/ui/records/QueryState";

/** Switches modules on and off for the whole firm. A sidebar shows the change after the user's profile is reloaded. */
export function ModulesPage() {
  const switches = useSetting("modules.enabled");
  const enabledModules = TOGGLEABLE_MODULES.filter((module) => switches[module] !== false);
  return (
    <QueryState query={useSettingQuery("modules.enabled")} noun="modules">
      <SettingsCard
        title="Enabled Modules"
        subtitle={`${enabledModules.length} of ${TOGGLEABLE_MODULES.length} on`}
        icon={LayoutGrid}
        hue="purple"
      >
        <ul className="grid grid-cols-2 gap-2 p-3.5 enlarged:grid-cols-1">
          {TOGGLEABLE_MODULES.map((module) => (
            <ModuleTile key={module} module={module} isOn={enabledModules.includes(module)} />
          ))}
        </ul>
      </SettingsCard>
    </QueryState>
  );
}

function ModuleTile({ module, isOn }: { module: (typeof TOGGLEABLE_MODULES)[number]; isOn: boolean }) {
  const id = useId();
  const { label, icon } = MODULE_META[module];
  return (
    <li className="flex h-13 items-center gap-3 rounded-card border border-faint pr-3.5 pl-2.5">
      <IconTile icon={icon} hue={hueFor(module)} size={32} />
      <label htmlFor={id} className="flex-1 truncate font-semibold text-primary">
        {label}
      </label>
      <ToggleSwitch
        size="sm"
        id={id}
        checked={isOn}
        onCheckedChange={(next) =>
          changeSettingOrShowError("modules.enabled", (switches) => ({ ...switches, [module]: next }))
        }
      />
    </li>
  );
}
