import type { QueryFilters } from "@tanstack/react-query";
import { AFFECTED, ALWAYS, type LiveResource } from "@/contract/choices/liveResources";
import type { ChangeId } from "@/contract/registry";
import { markOld, refresh, refreshOld } from "./refresh";

/** Chat has events of its own, and reading a mailbox is slow. */
const NEVER_BROAD = [
  "chat",
  "emailMessages",
  "emailThread",
  "emailAttachment",
  "emailFolderCounts",
  "emailAccounts",
] as const;

type Root =
  | (typeof AFFECTED)[LiveResource][number]
  | (typeof ALWAYS)[number]
  | (typeof NEVER_BROAD)[number]
  | "platformAdmin"
  | "sync";

declare module "@tanstack/react-query" {
  interface Register {
    /** What is read under any other root would never be refreshed. */
    queryKey: readonly [Root, ...unknown[]];
  }
}

/** Some have two parts: "secretarial.records" for "secretarial.records.create". */
type FamilyOf<Id extends string> = Id extends `${infer Area}.${infer Part}.${string}`
  ? `${Area}.${Part}`
  : Id extends `${infer Family}.${string}`
    ? Family
    : never;
/** Their changes concern the session alone, tell nobody, or have events of their own. */
type Unshown =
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

type Shown = Exclude<FamilyOf<ChangeId>, Unshown>;

/** What the operations of a family change, where that isn't called like the family. */
const CHANGED = {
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
} as const satisfies Record<Exclude<Shown, LiveResource>, LiveResource>;

/** The operations whose changes show in other places than where they were made. */
export type ShownChangeId = Extract<ChangeId, `${Shown}.${string}`>;

/** The resource that an operation changes. */
export function resourceOf(op: ShownChangeId): LiveResource {
  const family = op.slice(0, op.lastIndexOf(".")) as keyof typeof CHANGED | (Shown & LiveResource);
  return family in CHANGED ? CHANGED[family as keyof typeof CHANGED] : (family as LiveResource);
}

const DEBOUNCE_MS = 400;

const isKnown = (resource: string): resource is LiveResource => Object.hasOwn(AFFECTED, resource);

const under = (roots: readonly string[]): QueryFilters => ({
  predicate: ({ queryKey: [root] }) => roots.includes(root),
});
const EVERYWHERE: QueryFilters = {
  predicate: ({ queryKey: [root] }) => !NEVER_BROAD.some((never) => never === root),
};

let isScheduled = false;
/** How many rows of changes this window is making. */
let rows = 0;

function refreshSoon(): void {
  if (isScheduled) return;
  isScheduled = true;
  setTimeout(() => {
    isScheduled = false;
    if (rows > 0 || refreshOld()) refreshSoon();
  }, DEBOUNCE_MS);
}

/** Loads again what shows the changed resource, together with all that changes in the next moment. */
export function scheduleLiveRefresh(resource: string): void {
  markOld(isKnown(resource) ? under([...AFFECTED[resource], ...ALWAYS]) : EVERYWHERE);
  refreshSoon();
}

/** The first roots of all rows: each is some resource's own. */
const LEADING = new Set<Root>(Object.values(AFFECTED).map(([root]) => root));

/**
 * Shows a change that this window made. The resource's own lists load at once, and the promise waits for them; what
 * else the change may show in follows together with what the server tells of.
 */
export function showChange(resource: LiveResource): Promise<void> {
  scheduleLiveRefresh(resource);
  const [first, ...others] = AFFECTED[resource] as readonly Root[];
  return refresh(under([first, ...others.filter((root) => !LEADING.has(root))]));
}

/** Shows many changes that this window makes in a row: once, at their end. */
export async function showChangesOnce(resource: LiveResource, make: () => Promise<void>): Promise<void> {
  rows += 1;
  try {
    await make();
  } finally {
    rows -= 1;
  }
  await showChange(resource);
}
