import { BadgeCheck, Building2, ListChecks } from "lucide-react";
import type { ComponentProps } from "react";
import { type ColoredOption, nextOptionColor, type PicklistKey } from "@/contract/constants/settings";
import { useSettingQuery } from "@/ui/data/settings";
import { changeAtOnce } from "@/ui/modules/settings/changeAtOnce";
import { QueryState } from "@/ui/records/QueryState";
import { ListPage } from "./ListPage";

export const Departments = () => (
  <NameList
    setting="departments"
    title="Departments"
    icon={Building2}
    hue="blue"
    addLabel="+ Add Department"
  />
);

export const Designations = () => (
  <NameList
    setting="designations"
    title="Designations"
    icon={BadgeCheck}
    hue="teal"
    addLabel="+ Add Designation"
  />
);

export const TaskSubStatuses = () => (
  <ColoredList
    setting="task_sub_status"
    title="Task Sub-status"
    icon={ListChecks}
    hue="orange"
    addLabel="+ Add Status"
  />
);

type Page = Omit<ComponentProps<typeof ListPage>, "rows" | "onAdd" | "onRemove">;

export function NameList({ setting, ...page }: Page & { setting: PicklistKey }) {
  const query = useSettingQuery(setting);
  const change = (next: (names: string[]) => string[]) => changeAtOnce(setting, next);
  return (
    <QueryState query={query} noun={page.title.toLowerCase()}>
      <ListPage
        {...page}
        rows={(query.data ?? []).map((label) => ({ label }))}
        onAdd={(name) => change((names) => (names.includes(name) ? names : [...names, name]))}
        onRemove={(name) => change((names) => names.filter((other) => other !== name))}
      />
    </QueryState>
  );
}

const isNamed =
  (name: string) =>
  ({ label }: ColoredOption) =>
    label === name;

export function ColoredList({ setting, ...page }: Page & { setting: "task_sub_status" | "sla_status" }) {
  const query = useSettingQuery(setting);
  return (
    <QueryState query={query} noun={page.title.toLowerCase()}>
      <ListPage
        {...page}
        rows={(query.data ?? []).map(({ label, color }) => ({ label, dot: color }))}
        onAdd={(name) =>
          changeAtOnce(setting, (options) =>
            options.some(isNamed(name))
              ? options
              : [...options, { label: name, color: nextOptionColor(options.length) }],
          )
        }
        onRemove={(name) =>
          changeAtOnce(setting, (options) => options.filter((option) => !isNamed(name)(option)))
        }
      />
    </QueryState>
  );
}
