import type { ReactNode } from "react";
import type { GrantableModule, PermissionAction } from "@/contract/choices/permissions";
import { cn } from "@/ui/kit/cn";
import { HUES, hueFor } from "@/ui/kit/hues";

export interface MatrixModule {
  id: GrantableModule;
  label: string;
}

interface PermissionMatrixProps {
  modules: readonly MatrixModule[];
  actions: readonly PermissionAction[];
  /** What stands for one action on one module. It names itself, such as "Edit Clients". */
  cell: (module: MatrixModule, action: PermissionAction) => ReactNode;
  /** The column before the actions, for all of a module's at once. */
  all?: (module: MatrixModule) => ReactNode;
}

export const actionLabel = (action: PermissionAction): string => action[0].toUpperCase() + action.slice(1);

/** What may be done in each module: a row a module, a column an action. In a narrow place it scrolls sideways. */
export function PermissionMatrix({ modules, actions, cell, all }: PermissionMatrixProps) {
  return (
    <section
      aria-label="Permissions"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it sideways
      tabIndex={0}
      className="overflow-x-auto -outline-offset-2"
    >
      <table className="w-full border-separate border-spacing-0">
        <thead>
          <tr className="h-9.5 text-[11.5px] text-subtle">
            <th className={cn(HEAD, "sticky left-0 z-1 pl-5 text-left")}>Module</th>
            {all && <th className={HEAD}>All</th>}
            {actions.map((action) => (
              <th key={action} className={HEAD}>
                {actionLabel(action)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {modules.map((module) => (
            <tr key={module.id} className="group/row">
              <th
                scope="row"
                className={cn(
                  CELL,
                  "sticky left-0 z-1 whitespace-nowrap pl-5 text-left font-medium text-body",
                )}
              >
                <span
                  className={cn("mr-2.5 inline-block size-2 rounded-full", HUES[hueFor(module.id)].solid)}
                />
                {module.label}
              </th>
              {all && <td className={CELL}>{all(module)}</td>}
              {actions.map((action) => (
                <td key={action} className={CELL}>
                  {cell(module, action)}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </section>
  );
}

const HEAD = "border-faint border-b bg-tint px-3 font-semibold";
const CELL =
  "h-10 border-faintest border-b bg-card px-3 text-center group-last/row:border-b-0 group-hover/row:bg-tint *:[button]:mx-auto";
