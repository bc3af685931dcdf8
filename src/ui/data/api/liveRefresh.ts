import type { QueryFilters } from "@tanstack/react-query";
import { AFFECTED, ALWAYS_AFFECTED, type LiveResource } from "@/contract/constants/liveResources";
import type { MutationId } from "@/contract/registry";
import { markStale, refreshQueries, refreshStaleQueries } from "./refresh";

/**
 * If an unknown resource has changed, all data is loaded again, except for these queries: chat has its own events, and
 * mailboxes take long to load.
 */
const EXCLUDED_FROM_GENERAL_REFRESH = [
  "chat",
  "emailMessages",
  "emailThread",
  "emailAttachment",
  "emailFolderCounts",
  "emailAccounts",
] as const;

type QueryRoot =
  | (typeof AFFECTED)[LiveResource][number]
  | (typeof ALWAYS_AFFECTED)[number]
  | (typeof EXCLUDED_FROM_GENERAL_REFRESH)[number]
  | "platformAdmin"
  | "sync";

declare module "@tanstack/react-query" {
  interface Register {
    /** Queries under any other root would never be refreshed. */
    queryKey: readonly [QueryRoot, ...unknown[]];
  }
}

/** Returns "clients" for "clients.update", and "secretarial.records" for "secretarial.records.create". */
type OperationGroup<Id extends string> = Id extends `${infer Area}.${infer Part}.${string}`
  ? `${Area}.${Part}`
  : Id extends `${infer Family}.${string}`
    ? Family
    : never;
/**
 * No refresh follows these operations: they only concern the session, cause no event, or have events of their own.
 */
type ExcludedGroup =
  | "auth"
  | "chat"
  | "clientAuth"
  | "emailAccounts"
  | "emailMessages"
  | "organizations"
  | "platformAdmin"
  | "portalChat"
  | "secretarial"
  | "sync"
  | "vault";

type RefreshedGroup = Exclude<OperationGroup<MutationId>, ExcludedGroup>;

/**
 * The resource that each group of operations changes, if its name differs from the group's. New groups don't belong here:
 * their names are keys of `AFFECTED`.
 */
const RESOURCE_OF_GROUP = {
  agentMessageTemplates: "agent-message-templates",
  agentRules: "agent-rules",
  attendanceRegularization: "attendance",
  bankAccounts: "bank-accounts",
  billingOrgs: "billing-organizations",
  clientAgreementAttachments: "client-agreement-attachments",
  clientAgreements: "client-agreements",
  clientAssignees: "client-assignees",
  clientContacts: "client-contacts",
  clientDocuments: "client-documents",
  clientGroupCategories: "settings",
  clientGroups: "client-groups",
  clientNotes: "client-notes",
  clientPasswords: "client-passwords",
  clientServiceEnrollments: "client-service-enrollments",
  invoiceFollowUps: "invoice-follow-ups",
  invoiceTaskLinks: "invoice-task-links",
  invoiceUserLinks: "invoice-user-links",
  passwordMasters: "client-passwords",
  permissionOverrides: "team",
  portalTaskDocumentRequests: "portal/task-document-requests",
  recurringInvoiceTemplates: "recurring-invoice-templates",
  "secretarial.companies": "secretarial-companies",
  "secretarial.documents": "secretarial",
  "secretarial.records": "secretarial",
  "secretarial.templates": "secretarial",
  serviceCategories: "settings",
  sprintPlanner: "sprint-planner",
  taskAttachments: "task-attachments",
  taskChecklistItems: "task-checklist-items",
  taskComments: "task-comments",
  taskDocumentRequests: "task-document-requests",
  taskExpenses: "task-expenses",
  taskFeedback: "task-feedback",
} as const satisfies Record<Exclude<RefreshedGroup, LiveResource>, LiveResource>;

/** Operations whose changes are shown on other screens too. */
export type RefreshedChangeId = Extract<MutationId, `${RefreshedGroup}.${string}`>;

export function changedResource(op: RefreshedChangeId): LiveResource {
  const group = op.slice(0, op.lastIndexOf(".")) as
    | keyof typeof RESOURCE_OF_GROUP
    | (RefreshedGroup & LiveResource);
  return group in RESOURCE_OF_GROUP
    ? RESOURCE_OF_GROUP[group as keyof typeof RESOURCE_OF_GROUP]
    : (group as LiveResource);
}

const DEBOUNCE_MS = 400;

const isLiveResource = (resource: string): resource is LiveResource => Object.hasOwn(AFFECTED, resource);

const filterByRoots = (roots: readonly string[]): QueryFilters => ({
  predicate: ({ queryKey: [root] }) => roots.includes(root),
});
const GENERAL_REFRESH_FILTER: QueryFilters = {
  predicate: ({ queryKey: [root] }) => !EXCLUDED_FROM_GENERAL_REFRESH.some((excluded) => excluded === root),
};

let isScheduled = false;
/** The number of running `runAndRefreshOnce` calls. Scheduled refreshes wait until there are none. */
let runningBatches = 0;

function scheduleRefresh(): void {
  if (isScheduled) return;
  isScheduled = true;
  setTimeout(() => {
    isScheduled = false;
    if (runningBatches > 0 || refreshStaleQueries()) scheduleRefresh();
  }, DEBOUNCE_MS);
}

/**
 * Reloads the visible data that a changed resource affects. A short delay combines several changes into one
 * refresh.
 */
export function scheduleLiveRefresh(resource: string): void {
  markStale(
    isLiveResource(resource)
      ? filterByRoots([...AFFECTED[resource], ...ALWAYS_AFFECTED])
      : GENERAL_REFRESH_FILTER,
  );
  scheduleRefresh();
}

/**
 * The first parts of the query keys under which the resources' own records are cached. `AFFECTED` lists all keys that a
 * changed resource affects, and this one first.
 */
const OWN_RECORDS_ROOTS = new Set<QueryRoot>(Object.values(AFFECTED).map(([root]) => root));

/**
 * Refreshes the screens after a change made in this window. Resolves when the resource's own lists are loaded.
 * Other affected data follows with the next scheduled refresh.
 */
export function refreshAfterChange(resource: LiveResource): Promise<void> {
  scheduleLiveRefresh(resource);
  const [first, ...others] = AFFECTED[resource] as readonly QueryRoot[];
  return refreshQueries(filterByRoots([first, ...others.filter((root) => !OWN_RECORDS_ROOTS.has(root))]));
}

/** Makes many changes in a row and refreshes the screens only once, at the end. */
export async function runAndRefreshOnce(
  resource: LiveResource,
  makeChanges: () => Promise<void>,
): Promise<void> {
  runningBatches += 1;
  try {
    await makeChanges();
  } finally {
    runningBatches -= 1;
  }
  await refreshAfterChange(resource);
}
