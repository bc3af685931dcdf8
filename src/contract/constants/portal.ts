/**
 * The tabs of the client portal, in the order in which the settings list them. Tabs that aren't `implemented` are shown
 * as coming soon. `defaultEnabled` applies until the firm saves its own selection.
 */
export const PORTAL_TAB_CATALOG = [
  { id: "documents", label: "Documents", implemented: true, defaultEnabled: true },
  { id: "contacts", label: "Contacts", implemented: true, defaultEnabled: true },
  { id: "assignee", label: "Assignee", implemented: true, defaultEnabled: true },
  { id: "tasks", label: "Tasks", implemented: true, defaultEnabled: true },
  { id: "ledger", label: "Ledger", implemented: true, defaultEnabled: true },
  { id: "recurring", label: "Recurring", implemented: true, defaultEnabled: true },
  { id: "compliance", label: "Compliance", implemented: true, defaultEnabled: true },
  { id: "services", label: "Services", implemented: true, defaultEnabled: true },
  { id: "dsc", label: "Digital Signatures", implemented: true, defaultEnabled: true },
  { id: "invoices", label: "Invoices", implemented: true, defaultEnabled: true },
  { id: "filingStatus", label: "Filing Status", implemented: true, defaultEnabled: true },
  { id: "chat", label: "Chat", implemented: true, defaultEnabled: true },
  { id: "documentRequests", label: "Document Requests", implemented: true, defaultEnabled: true },
  { id: "sla", label: "Client Agreements", implemented: false, defaultEnabled: false },
  { id: "notes", label: "Notes", implemented: false, defaultEnabled: false },
  { id: "passwords", label: "Passwords", implemented: false, defaultEnabled: false },
  { id: "group", label: "Group Companies", implemented: false, defaultEnabled: false },
  { id: "docs", label: "Document In-Out", implemented: false, defaultEnabled: false },
] as const;
export type PortalTabId = (typeof PORTAL_TAB_CATALOG)[number]["id"];

/** Shown when a contact gets portal access, but the server has no address for the client portal. */
export const NO_CLIENT_PORTAL = "The client portal isn't set up yet.";
