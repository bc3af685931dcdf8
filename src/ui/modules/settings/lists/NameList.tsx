import { BadgeCheck, Building2 } from "lucide-react";
import type { ComponentProps } from "react";
import type { PicklistKey } from "@/contract/choices/settings";
import { changeSetting, useSettingQuery } from "@/ui/data/settings";
import { tellFailure } from "@/ui/kit/overlays/toastStore";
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

interface NameListProps extends Omit<ComponentProps<typeof ListPage>, "names" | "onAdd" | "onRemove"> {
  setting: PicklistKey;
}

function NameList({ setting, ...page }: NameListProps) {
  const query = useSettingQuery(setting);
  const change = (next: (names: string[]) => string[]) =>
    changeSetting(setting, next).catch((error) => tellFailure("Could not save", error, "Try again."));
  return (
    <QueryState query={query} what={page.title.toLowerCase()}>
      <ListPage
        {...page}
        names={query.data ?? []}
        onAdd={(name) => change((names) => (names.includes(name) ? names : [...names, name]))}
        onRemove={(name) => change((names) => names.filter((other) => other !== name))}
      />
    </QueryState>
  );
}
