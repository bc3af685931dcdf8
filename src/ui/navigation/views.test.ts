import { expect, test } from "vitest";
import { backTargetOf, HOME_TAB, parentViewOf, type ShellTab, tabIdFor, type ViewDescriptor } from "./views";

const tab = (view: ViewDescriptor, title: string, openerId?: string): ShellTab => ({
  ...HOME_TAB,
  id: tabIdFor(view),
  title,
  view,
  closable: true,
  openerId,
});

test.each<[ViewDescriptor, string, ViewDescriptor | undefined]>([
  [{ kind: "home" }, "home", undefined],
  [{ kind: "clientsList" }, "clientsList", { kind: "home" }],
  [{ kind: "agentCenter" }, "agentCenter", { kind: "home" }],
  [{ kind: "activityLog", module: "Tasks" }, "activityLog", { kind: "home" }],
  [{ kind: "clientAdd" }, "clientAdd:new", { kind: "clientsList" }],
  [{ kind: "serviceAdd", serviceId: "s1" }, "serviceAdd:s1", { kind: "servicesList" }],
  [
    { kind: "clientDetail", clientId: "c1", initialTab: "ledger" },
    "clientDetail:c1",
    { kind: "clientsList" },
  ],
  [
    { kind: "convertLeadToClient", leadId: "l1" },
    "convertLeadToClient:l1",
    { kind: "leadDetail", leadId: "l1" },
  ],
  [{ kind: "invoices", initialTab: "proforma" }, "invoices", { kind: "home" }],
  [{ kind: "invoiceDoc", invoiceId: "i1" }, "invoiceDoc:i1", { kind: "invoices" }],
  [{ kind: "invoiceAdd" }, "invoiceAdd:invoice:new", { kind: "invoices", initialTab: "invoice" }],
  // A new invoice for a client gets its own tab, beside a new invoice that is still unfinished.
  [
    { kind: "invoiceAdd", initialClientId: "c1" },
    "invoiceAdd:invoice:c1",
    { kind: "invoices", initialTab: "invoice" },
  ],
  [
    { kind: "invoiceAdd", documentType: "invoice", initialTaskId: "t1", initialClientId: "c1" },
    "invoiceAdd:invoice:t1",
    { kind: "invoices", initialTab: "invoice" },
  ],
  [
    { kind: "invoiceAdd", documentType: "proforma", editingId: "i1", initialTaskId: "t1" },
    "invoiceAdd:proforma:i1",
    { kind: "invoices", initialTab: "proforma" },
  ],
  [{ kind: "salesReport", reportId: "gstReport" }, "salesReport:gstReport", { kind: "reports" }],
  [{ kind: "licensesReport", filter: "expired" }, "licensesReport:expired", { kind: "reports" }],
  [{ kind: "settingsDetail", page: "roles" }, "settingsDetail:roles", { kind: "settings" }],
  [{ kind: "agentModuleList", module: "dsc" }, "agentModuleList:dsc", { kind: "agentCenter" }],
  [
    { kind: "agentBuilder", module: "dsc" },
    "agentBuilder:dsc:new",
    { kind: "agentModuleList", module: "dsc" },
  ],
])("%o has the tab id %s and the right parent", (view, id, parent) => {
  expect(tabIdFor(view)).toBe(id);
  expect(parentViewOf(view)).toEqual(parent);
});

test("Back leads to the opener, or else to the parent's tab, or else opens the parent", () => {
  const leads = tab({ kind: "leads" }, "My leads");
  const client = tab({ kind: "clientDetail", clientId: "c1" }, "Surya Traders");
  const lead = tab({ kind: "leadDetail", leadId: "l1" }, "Surya", client.id);
  const conversion = tab({ kind: "convertLeadToClient", leadId: "l1" }, "Convert", "closed");

  expect(backTargetOf([HOME_TAB, leads, client, lead], lead)).toEqual({
    title: "Surya Traders",
    tabId: client.id,
  });
  expect(backTargetOf([HOME_TAB, leads, lead], lead)).toEqual({ title: "My leads", tabId: "leads" });
  expect(backTargetOf([HOME_TAB, conversion], conversion)).toEqual({
    title: "Leads",
    view: { kind: "leadDetail", leadId: "l1" },
  });
});
