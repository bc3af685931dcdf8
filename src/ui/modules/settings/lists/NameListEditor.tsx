import { BadgeCheck, Building2, ListChecks } from "lucide-react";
import type { ComponentProps } from "react";
import { type ColoredOption, nextOptionColor, type PicklistKey } from "@/contract/constants/settings";
import { useSettingQuery } from "@/ui/data/settings";
import { changeSettingOrShowError } from "@/ui/modules/settings/changeSettingOrShowError";
import { QueryState } from "@/ui/records/QueryState";
import { ListPage } from "./ListPage";

export const DepartmentList = () => (
  <NameListEditor
    setting="departments"
    title="Departments"
    icon={Building2}
    hue="blue"
    addLabel="+ Add Department"
  />
);

export const DesignationList = () => (
  <NameListEditor
    setting="designations"
    title="Designations"
    icon={BadgeCheck}
    hue="teal"
    addLabel="+ Add Designation"
  />
);

export const TaskSubStatusList = () => (
  <ColoredListEditor
    setting="task_sub_status"
    title="Task Sub-status"
    icon={ListChecks}
    hue="orange"
    addLabel="+ Add Status"
  />
);

type ListHeader = Omit<ComponentProps<typeof ListPage>, "rows" | "onAdd" | "onRemove">;

export function NameListEditor({ setting, ...listHeader }: ListHeader & { setting: PicklistKey }) {
  const query = useSettingQuery(setting);
  const changeNames = (applyChange: (names: string[]) => string[]) =>
    changeSettingOrShowError(setting, applyChange);
  return (
    <QueryState query={query} noun={listHeader.title.toLowerCase()}>
      <ListPage
        {...listHeader}
        rows={(query.data ?? []).map((label) => ({ label }))}
        onAdd={(name) => changeNames((names) => (names.includes(name) ? names : [...names, name]))}
        onRemove={(name) => changeNames((names) => names.filter((other) => other !== name))}
      />
    </QueryState>
  );
}

const hasLabel =
  (name: string) =>
  ({ label }: ColoredOption) =>
    label === name;

export function ColoredListEditor({
  setting,
  ...listHeader
}: ListHeader & { setting: "task_sub_status" | "sla_status" }) {
  const query = useSettingQuery(setting);
  return (
    <QueryState query={query} noun={listHeader.title.toLowerCase()}>
      <ListPage
        {...listHeader}
        rows={(query.data ?? []).map(({ label, color }) => ({ label, dot: color }))}
        onAdd={(name) =>
          changeSettingOrShowError(setting, (options) =>
            options.some(hasLabel(name))
              ? options
              : [...options, { label: name, color: nextOptionColor(options.length) }],
          )
        }
        onRemove={(name) =>
          changeSettingOrShowError(setting, (options) => options.filter((option) => !hasLabel(name)(option)))
        }
      />
    </QueryState>
  );
}
