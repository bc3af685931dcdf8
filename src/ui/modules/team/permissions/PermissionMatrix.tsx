import type { ReactNode } from "react";
import type { MODULES, PermissionAction } from "@/contract/constants/permissions";
import { cn } from "@/ui/kit/cn";
import { HUES, type HueName } from "@/ui/kit/hues";
import { MODULE_HUE } from "@/ui/navigation/modules";

export interface MatrixModule {
  id: keyof typeof MODULES;
  label: string;
}

interface PermissionMatrixProps {
  modules: readonly MatrixModule[];
  actions: readonly PermissionAction[];
  /** The cell's control needs its own accessible name, such as "Edit Clients". */
  renderCell: (module: MatrixModule, action: PermissionAction) => ReactNode;
  /** Renders a cell for all actions of the module, in an additional column. */
  renderAllActionsCell?: (module: MatrixModule) => ReactNode;
}

/** Some modules exist only for permissions, and have no hue. */
const HUE_BY_MODULE: { [Module in MatrixModule["id"]]?: HueName } = MODULE_HUE;

export const actionLabel = (action: PermissionAction): string => action[0].toUpperCase() + action.slice(1);

const NAME_WIDTH = 172;
const CELL_WIDTH = 54;

/** A table of permissions with one row for each module and one column for each action. */
export const PermissionMatrix = ({
  modules,
  actions,
  renderCell,
  renderAllActionsCell,
}: PermissionMatrixProps) => (
  <table
    className="w-full table-fixed border-separate border-spacing-0"
    style={{ minWidth: NAME_WIDTH + CELL_WIDTH * (actions.length + (renderAllActionsCell ? 1 : 0)) }}
  >
    <thead>
      <tr className="h-8.5 text-[11.5px] text-subtle *:sticky *:-top-3 *:z-2 *:border-faint *:border-b *:bg-tint *:font-semibold short:*:-top-2">
        <th className="pl-4 text-left" style={{ width: NAME_WIDTH }}>
          Module
        </th>
        {renderAllActionsCell && <th>All</th>}
        {actions.map((action) => (
          <th key={action}>{actionLabel(action)}</th>
        ))}
      </tr>
    </thead>
    <tbody>
      {modules.map((module) => (
        <tr
          key={module.id}
          className="group/row *:h-8 *:border-faintest *:border-b last:[&>:is(td,th)]:border-b-0 *:[td]:text-center"
        >
          <th
            scope="row"
            className="sticky left-0 z-1 truncate bg-card pl-4 text-left font-medium text-primary group-hover/row:bg-tint"
          >
            <span
              className={cn(
                "mr-2.5 inline-block size-2 rounded-full",
                HUES[HUE_BY_MODULE[module.id] ?? "blue"].solid,
              )}
            />
            {module.label}
          </th>
          {renderAllActionsCell && (
            <td className={cn(CELL_CLASS, "bg-tint")}>{renderAllActionsCell(module)}</td>
          )}
          {actions.map((action) => (
            <td key={action} className={CELL_CLASS}>
              {renderCell(module, action)}
            </td>
          ))}
        </tr>
      ))}
    </tbody>
  </table>
);

const CELL_CLASS = "group-hover/row:bg-tint *:[button]:mx-auto";
