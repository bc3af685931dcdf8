import { authOperations } from "./auth";
import { clientAgreementOperations } from "./clientAgreements";
import { clientAssigneeOperations } from "./clientAssignees";
import { clientContactOperations } from "./clientContacts";
import { clientDocumentOperations } from "./clientDocuments";
import { clientGroupOperations } from "./clientGroups";
import { clientNoteOperations } from "./clientNotes";
import { clientOperations } from "./clients";
import { gstinOperations } from "./gstin";
import { leadOperations } from "./leads";
import { noteOperations } from "./notes";
import type { InputOf, Operation, OutputOf, ParsedInputOf } from "./operation";
import { organizationOperations } from "./organizations";
import { platformAdminOperations } from "./platformAdmin";
import { settingsOperations } from "./settings";
import { sprintPlannerOperations } from "./sprintPlanner";
import { todoOperations } from "./todos";
import { vaultOperations } from "./vault";

const operations = {
  ...authOperations,
  ...clientAgreementOperations,
  ...clientAssigneeOperations,
  ...clientContactOperations,
  ...clientDocumentOperations,
  ...clientGroupOperations,
  ...clientNoteOperations,
  ...clientOperations,
  ...gstinOperations,
  ...leadOperations,
  ...noteOperations,
  ...organizationOperations,
  ...platformAdminOperations,
  ...settingsOperations,
  ...sprintPlannerOperations,
  ...todoOperations,
  ...vaultOperations,
};
type AllOperations = typeof operations;

export type OperationId = keyof AllOperations;
/** What a caller sends, such as `Input<"clients.create">`. */
export type Input<Id extends OperationId> = InputOf<AllOperations[Id]>;
/** What the server's handler gets: the input after validation, defaults filled in. */
export type ParsedInput<Id extends OperationId> = ParsedInputOf<AllOperations[Id]>;
export type Output<Id extends OperationId> = OutputOf<AllOperations[Id]>;

export interface OperationDefinition extends Operation {
  id: string;
}
const defineOperation = (definition: OperationDefinition): OperationDefinition => definition;

/** Every operation of the API server by its id. A map, so that an id like "constructor" finds nothing. */
export const operationRegistry: ReadonlyMap<string, OperationDefinition> = new Map(
  Object.entries(operations).map(([id, operation]) => [id, defineOperation({ id, ...operation })]),
);
