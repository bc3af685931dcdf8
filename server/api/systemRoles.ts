import type { RoleRecord } from "@server/store/tables/team";
import {
  type GrantableModule,
  grantableModules,
  type PermissionAction,
  permissionActions,
} from "@/contract/constants/permissions";
import type { RoleGrantScope } from "@/contract/constants/roles";

type Grants = RoleRecord["grants"];

const createGrants = (
  modules: readonly GrantableModule[],
  actions: readonly PermissionAction[],
  scope: RoleGrantScope,
): Grants => modules.flatMap((module) => actions.map((action) => ({ module, action, scope })));

/** The modules in which staff members work for clients. */
const WORK_MODULES: GrantableModule[] = [
  "leads",
  "clients",
  "clientGroups",
  "services",
  "task",
  "compliance",
  "dsc",
  "secretarial",
  "license",
  "passwords",
  "documents",
  "calendar",
  "todo",
  "sprintPlanner",
  "timesheet",
  "attendanceLeave",
  "chat",
  "email",
  "whatsapp",
];
const OWN_WORK_MODULES: GrantableModule[] = ["task", "todo", "timesheet", "attendanceLeave"];

const allGrants = createGrants(grantableModules, permissionActions, "all");
const employeeGrants = [
  ...createGrants(WORK_MODULES, ["view"], "own"),
  ...createGrants(OWN_WORK_MODULES, ["create", "edit"], "own"),
];

export const ADMIN_ROLE = "Admin";

/** The roles that every new firm has. Firms can change their rights, but not their names. */
export const systemRoles: Pick<RoleRecord, "name" | "description" | "grants">[] = [
  { name: ADMIN_ROLE, description: "Everything, settings included", grants: allGrants },
  {
    name: "Manager",
    description: "All work and all people, without the firm's settings",
    grants: allGrants.filter(
      ({ module, action }) =>
        !(module === "settings" && action === "manage") && !(module === "team" && action === "delete"),
    ),
  },
  { name: "Employee", description: "Own work", grants: employeeGrants },
  { name: "Articleship Trainee", description: "Own work", grants: employeeGrants },
];
