import type { RoleRecord } from "@server/store/tables/team";
import {
  type GrantableModule,
  grantableModules,
  type PermissionAction,
  permissionActions,
} from "@/contract/choices/permissions";
import type { RoleGrantScope } from "@/contract/choices/roles";

type Grants = RoleRecord["grants"];

const grant = (
  modules: readonly GrantableModule[],
  actions: readonly PermissionAction[],
  scope: RoleGrantScope,
): Grants => modules.flatMap((module) => actions.map((action) => ({ module, action, scope })));

/** Where the firm's work for its clients is done. */
const WORK: GrantableModule[] = [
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
const OWN_WORK: GrantableModule[] = ["task", "todo", "timesheet", "attendanceLeave"];

const everything = grant(grantableModules, permissionActions, "all");
const staff = [...grant(WORK, ["view"], "own"), ...grant(OWN_WORK, ["create", "edit"], "own")];

export const OWNER_ROLE = "Admin";

/** The roles that every firm starts with. Their names stay, their rights may be changed. */
export const systemRoles: Pick<RoleRecord, "name" | "description" | "grants">[] = [
  { name: OWNER_ROLE, description: "Everything, settings included", grants: everything },
  {
    name: "Manager",
    description: "All work and all people, without the firm's settings",
    grants: everything.filter(
      ({ module, action }) =>
        !(module === "settings" && action === "manage") && !(module === "team" && action === "delete"),
    ),
  },
  { name: "Employee", description: "Own work", grants: staff },
  { name: "Articleship Trainee", description: "Own work", grants: staff },
];
