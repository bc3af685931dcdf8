import { AsyncLocalStorage } from "node:async_hooks";
import { type ApiCall, type RefusedCall, startTestServer } from "@server/testing";
import { expect, test, vi } from "vitest";
import {
  NEW_OPTION_COLOR,
  PICKLIST_DEFAULTS,
  type PicklistKey,
  SETTING_DEFAULTS,
  type SettingKey,
  secretarialListKeys,
} from "@/contract/constants/settings";
import type { OperationId } from "@/contract/registry";
import { isSameValue } from "@/rules/changes/mergeChanges";
import { applyDraft, updateDraft } from "@/rules/team/permissionDraft";
import { listGrants } from "@/rules/team/permissionOverrides";
import { toInvoiceFormFields as linesFilledBy } from "@/ui/modules/invoices/edit/invoiceForm";
import { toRoleFormFields as roleFilledBy, toRoleGrants } from "@/ui/modules/settings/roles/roleForm";
import type { EditedValues } from "@/ui/records/mergeStoredChanges";

// Two people change one value at the same moment, again and again, and each change must be found afterwards. Here run the
// page's own ways to save, one copy for each of the two; the windows themselves follow in the tests of each screen.

const ROUNDS = 20;

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const ravi = await server.hire(asha.user, "Admin", "Ravi Iyer");
const client = await asha.client("Silk House");

/** Whose window it is. */
const person = new AsyncLocalStorage<ApiCall>();
vi.stubGlobal("window", {
  addEventListener: () => {},
  removeEventListener: () => {},
  api: {
    rpc: (op: OperationId, payload: never) =>
      person.getStore()!(op, payload).then(
        (data) => ({ ok: true, data }),
        (error) => ({ ok: false, error: (error as RefusedCall).error }),
      ),
  },
});

type Values = Record<string, unknown>;
interface Kind {
  read: (call: ApiCall) => Promise<Values>;
  send: (call: ApiCall, edited: EditedValues<Values>) => Promise<unknown>;
  filledBy?: (stored: Values) => Values;
}

/** The page of somebody who hears nothing of what others do: his live connection is cut. */
async function openPage(call: ApiCall) {
  vi.resetModules();
  const [{ changeSetting }, { callApi }, { retryOnConflict }, { mergeStoredChanges }, { queryClient }] =
    await Promise.all([
      import("@/ui/data/settings"),
      import("@/ui/data/api/callApi"),
      import("@/ui/data/api/runningChanges"),
      import("@/ui/records/mergeStoredChanges"),
      import("@/ui/data/api/queryClient"),
    ]);
  queryClient.setQueryData(["settings", "list"], await call("settings.list", {}));
  const own = ((op, input) => person.run(call, () => callApi(op, input as never))) as ApiCall;
  const change = <Known>(
    known: Known,
    read: (call: ApiCall) => Promise<Known>,
    send: (call: ApiCall, known: Known) => Promise<unknown>,
  ) =>
    retryOnConflict(
      known,
      () => read(own),
      (newest) => send(own, newest),
    );
  return {
    changeSetting: ((...given) => person.run(call, () => changeSetting(...given))) as typeof changeSetting,
    change,
    /** A form that was filled, changed and saved. */
    save({ send, filledBy = (stored) => stored }: Kind, known: Values, values: Values) {
      let edited = { before: known, values };
      const save = async (stored: Values) => {
        const taken = mergeStoredChanges(edited, { ...edited.before, ...filledBy(stored) });
        expect(taken.conflicts).toEqual([]);
        edited = taken.edited;
        await send(own, edited);
      };
      return retryOnConflict({}, ({ stored }) => stored, save);
    },
  };
}
const pages = [await openPage(asha.call), await openPage(ravi.call)];

const pair = (change: (page: (typeof pages)[number], who: number) => Promise<unknown>) =>
  Promise.all(pages.map(change));
const inEachRound = async (run: (round: number) => Promise<unknown>) => {
  for (let round = 1; round <= ROUNDS; round++) await run(round);
};

const colored = (label: string) => ({ label, color: NEW_OPTION_COLOR });
const staged = (label: string) => ({ ...colored(label), pinned: false });
const hours = { startTime: "09:00", endTime: "18:00", graceMinutes: 15, isDefault: false };
const names = [...(Object.keys(PICKLIST_DEFAULTS) as PicklistKey[]), ...secretarialListKeys];

/** Lists, with the entry that each of the two adds. */
const LISTS: { [Key in SettingKey]?: (name: string) => unknown } = {
  ...Object.fromEntries(names.map((key) => [key, String])),
  sla_status: colored,
  task_sub_status: colored,
  lead_pipeline_stages: staged,
  lead_statuses: staged,
  holidays: (name) => ({ date: "2027-03-22", name }),
  group_manager_groups: (name) => ({ id: name, name }),
  shifts: (name) => ({ id: name, name, ...hours }),
};
/** What has parts, with the one that each of the two changes. */
const PARTS: { [Key in SettingKey]?: (round: number) => [object, object] } = {
  business_hours: (round) => [{ start: `10:${round + 10}` }, { end: `19:${round + 10}` }],
  timesheet_punch_out_rule: (round) => [{ enabled: round % 2 === 0 }, { minHours: round }],
  office_location: (round) => [{ lat: round }, { lng: round }],
  leave_policy: (round) => [{ casual: round }, { sick: round }],
  "modules.enabled": (round) => [{ dsc: round % 2 === 0 }, { leads: round % 2 === 0 }],
  "client_portal.access": (round) => [{ invoices: round % 2 === 0 }, { tasks: round % 2 === 0 }],
  access_controls: (round) => [
    { clientAccessRestriction: round % 2 === 0 ? "all" : "assigned" },
    { passwordMasking: round % 2 === 0 },
  ],
  lead_score_labels: (round) => [{ 0: `Source ${round}` }, { 1: `Time ${round}` }],
  notification_chat: (round) => [{ leaveToUser: round % 2 === 0 }, { taskEmailEnabled: round % 2 === 0 }],
};

const withPart = (stored: object | null, part: object) =>
  Object.assign(Array.isArray(stored) ? [...stored] : { ...stored }, part);

test("two people change each of the firm's settings at the same moment", async () => {
  // These hold one value, which stands as it was chosen last.
  const single = ["compliance_auto_tasks", "weekly_off_days"];
  const known = [...Object.keys(LISTS), ...Object.keys(PARTS), ...single];
  expect(known.toSorted()).toEqual(Object.keys(SETTING_DEFAULTS).toSorted());

  const place = { lat: 1, lng: 1, address: null, radiusMeters: 100 };
  await pages[0].changeSetting("office_location", () => place);

  const lists = Object.entries(LISTS) as [SettingKey, (name: string) => unknown][];
  const parts = Object.entries(PARTS) as [SettingKey, (round: number) => [object, object]][];
  await inEachRound(async (round) => {
    const change = (key: SettingKey, who: number, make: (stored: never) => unknown) =>
      pages[who].changeSetting(key, make as never);
    await pair((_page, who) =>
      Promise.all([
        ...lists.map(([key, entry]) =>
          change(key, who, (stored: unknown[] | null) => [...(stored ?? []), entry(`${who} in ${round}`)]),
        ),
        ...parts.map(([key, made]) =>
          change(key, who, (stored: object | null) => withPart(stored, made(round)[who])),
        ),
      ]),
    );
    const stored = await asha.call("settings.list", {});
    for (const [key, made] of parts) {
      expect(stored[key], key).toEqual(made(round).reduce(withPart, stored[key] as object));
    }
  });
  const stored = await asha.call("settings.list", {});
  for (const [key, entry] of lists) {
    const added = [0, 1].flatMap((who) =>
      Array.from({ length: ROUNDS }, (_, round) => entry(`${who} in ${round + 1}`)),
    );
    expect(stored[key], key).toEqual(expect.arrayContaining(added));
    expect((stored[key] as unknown[]).length, key).toBeLessThanOrEqual(added.length + 9);
  }
}, 120_000);

const rao = await asha.call("billingOrgs.create", { legalName: "Rao & Co." });
const bill = { billingOrgId: rao.id, clientId: client.id };
const portal = await asha.call("passwordMasters.create", { name: "State portal", link: "" });
const role = await asha.call("roles.create", { name: "Auditor", grants: [] });
const agent = await asha.call("agentRules.create", {
  module: "task",
  triggerEvent: "task.overdue",
  recipientRoles: ["assignee", "client"],
  channel: "email",
  timing: "immediate",
  subject: "Late",
  body: "Dear colleague",
});
const task = await asha.call("tasks.create", {
  clientId: client.id,
  name: "GSTR-3B",
  startDate: "2027-01-05",
  assigneeIds: [],
});
const audit = { description: "Audit", quantity: 1, price: 900 };
const recurring = await asha.call("recurringInvoiceTemplates.create", {
  ...bill,
  frequency: "monthly",
  nextRunDate: "2027-03-01",
  lineItemsTemplate: [audit],
});
const invoice = await asha.call("invoices.create", {
  ...bill,
  documentType: "invoice",
  issueDate: "2027-01-05",
  dueDate: "2027-02-05",
  lineItems: [audit],
});

/** Reads and sends a record as its form does: only what was changed, with what stood there before. */
const formOf = (read: Kind["read"], op: OperationId, id: string, filledBy?: Kind["filledBy"]): Kind => ({
  read,
  filledBy,
  send: (call, { before, values }) => {
    const changed = Object.keys(values).filter((name) => !isSameValue(values[name], before[name]));
    const only = (from: Values) => Object.fromEntries(changed.map((name) => [name, from[name]]));
    return call(op, { id, ...only(values), madeOf: only(before) } as never);
  },
});
const among = <Item extends { id: string }>(items: readonly Item[], { id }: { id: string }) =>
  items.find((item) => item.id === id)!;

type Change = (known: Values, round: number) => Values;
/** Takes an entry from a list, or puts it in. */
const toggles =
  (name: string, entry: string): Change =>
  (known) => {
    const list = known[name] as string[];
    const others = list.filter((other) => other !== entry);
    return { ...known, [name]: others.length < list.length ? others : [...list, entry] };
  };
const reprices =
  (name: string): Change =>
  (known, round) => ({
    ...known,
    [name]: (known[name] as object[]).with(0, { ...audit, price: 900 + round }),
  });
const addsLine =
  (name: string): Change =>
  (known, round) => ({
    ...known,
    [name]: [...(known[name] as object[]), { ...audit, description: `Day ${round}` }],
  });

test.each<[what: string, kind: Kind, ...changes: [Change, Change]]>([
  [
    "a portal",
    {
      read: async (call) => {
        const { name, link } = among((await call("passwordMasters.list", {})).items, portal);
        return { name, link };
      },
      send: (call, { before, values }) =>
        call("passwordMasters.update", { id: portal.id, ...values, madeOf: before } as never),
    },
    (known, round) => ({ ...known, name: `Portal ${round}` }),
    (known, round) => ({ ...known, link: `https://portal.example/${round}` }),
  ],
  [
    "a role",
    {
      read: async (call) =>
        roleFilledBy({ grants: listGrants(among(await call("roles.list", {}), role)) }) as Values,
      filledBy: roleFilledBy,
      send: (call, { before, values }) =>
        call("roles.update", {
          id: role.id,
          grants: toRoleGrants(values as never),
          madeOf: { grants: before.grants },
        }),
    },
    toggles("granted", "clients:view"),
    toggles("granted", "task:edit"),
  ],
  [
    "a task's people",
    formOf(
      async (call) => {
        const { assigneeIds } = await call("tasks.get", { id: task.id });
        return { assigneeIds };
      },
      "tasks.updateAssignment",
      task.id,
    ),
    toggles("assigneeIds", asha.user.id),
    toggles("assigneeIds", ravi.user.id),
  ],
  [
    "an agent",
    formOf(
      async (call) => {
        const { recipientRoles } = among((await call("agentRules.list", {})).items, agent);
        return { recipientRoles };
      },
      "agentRules.update",
      agent.id,
    ),
    toggles("recipientRoles", "client"),
    toggles("recipientRoles", "admin"),
  ],
  [
    "a recurring invoice",
    formOf(
      async (call) => {
        const { lineItemsTemplate } = await call("recurringInvoiceTemplates.get", { id: recurring.id });
        return { lineItemsTemplate };
      },
      "recurringInvoiceTemplates.update",
      recurring.id,
    ),
    reprices("lineItemsTemplate"),
    addsLine("lineItemsTemplate"),
  ],
  [
    "an invoice",
    formOf(
      async (call) => {
        const { lineItems } = await call("invoices.get", { id: invoice.id });
        return linesFilledBy({ lineItems }) as Values;
      },
      "invoices.update",
      invoice.id,
      linesFilledBy as Kind["filledBy"],
    ),
    (known, round) => {
      const [first, ...others] = known.lineItems as object[];
      return { lineItems: [{ ...first, price: 900 + round }, ...others] };
    },
    addsLine("lineItems"),
  ],
])("two people change %s at the same moment", async (_what, kind, mine, theirs) => {
  await inEachRound(async (round) => {
    const known = await kind.read(asha.call);
    await pair((page, who) => page.save(kind, known, [mine, theirs][who](known, round)));
    expect(essence(await kind.read(asha.call)), `round ${round}`).toEqual(
      essence(mine(theirs(known, round), round)),
    );
  });
});

/** Names in any order, and of a line what was written. */
const essence = (values: Values) =>
  Object.entries(values).flatMap(([name, value]) => {
    if (name === "grants") return [];
    if (!Array.isArray(value)) return [value];
    return value
      .map((entry) => (entry.description ? `${entry.description} ${entry.price}` : entry))
      .toSorted();
  });

test("two people change one person's permissions at the same moment", async () => {
  const { id } = (await server.hire(asha.user, "Employee", "Bina Shah")).user;
  const read = async (call: ApiCall) => (await call("permissionOverrides.get", { id })).overrides;
  const [first, second] = (["clients", "task"] as const).map(
    (module) => ({ module, action: "view", effect: "revoke" }) as const,
  );
  await inEachRound(async () => {
    const known = await read(asha.call);
    await pair((page, who) => {
      const own = [first, second][who];
      const others = known.filter(({ module }) => module !== own.module);
      const draft = updateDraft({}, known, others.length < known.length ? others : [...known, own]);
      return page.change(known, read, (call, stored) =>
        call("permissionOverrides.update", {
          id,
          overrides: applyDraft(stored, draft),
          madeOf: { overrides: stored },
        }),
      );
    });
    expect(await read(asha.call)).toHaveLength(known.length === 0 ? 2 : 0);
  });
});
