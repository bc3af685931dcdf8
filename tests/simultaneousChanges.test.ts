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
import { toInvoiceFormFields } from "@/ui/modules/invoices/edit/invoiceForm";
import { toRoleFormFields, toRoleGrants } from "@/ui/modules/settings/roles/roleForm";
import type { EditedValues } from "@/ui/records/mergeStoredChanges";

// Two users change the same record at the same time, many times, and no change may get lost. These tests load the
// renderer's code for saving once for each user, and open no windows.

const ROUNDS = 20;

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const ravi = await server.hire(asha.user, "Admin", "Ravi Iyer");
const client = await asha.client("Silk House");

/** The API calls of the user whose code is running. */
const currentCall = new AsyncLocalStorage<ApiCall>();
vi.stubGlobal("window", {
  addEventListener: () => {},
  removeEventListener: () => {},
  api: {
    rpc: (op: OperationId, payload: never) =>
      currentCall.getStore()!(op, payload).then(
        (data) => ({ ok: true, data }),
        (error) => ({ ok: false, error: (error as RefusedCall).error }),
      ),
  },
});

type Values = Record<string, unknown>;
interface RecordForm {
  read: (call: ApiCall) => Promise<Values>;
  save: (call: ApiCall, edited: EditedValues<Values>) => Promise<unknown>;
  toFormFields?: (stored: Values) => Values;
}

/** Loads the renderer's code for one user. It has no live connection, so it isn't told about the other user's changes. */
async function loadRenderer(call: ApiCall) {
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
  const callAsUser = ((op, input) => currentCall.run(call, () => callApi(op, input as never))) as ApiCall;
  const saveWithRetry = <Original>(
    original: Original,
    read: (call: ApiCall) => Promise<Original>,
    save: (call: ApiCall, latest: Original) => Promise<unknown>,
  ) =>
    retryOnConflict(
      original,
      () => read(callAsUser),
      (latest) => save(callAsUser, latest),
    );
  return {
    changeSetting: ((...input) =>
      currentCall.run(call, () => changeSetting(...input))) as typeof changeSetting,
    saveWithRetry,
    saveForm({ save, toFormFields = (stored) => stored }: RecordForm, original: Values, values: Values) {
      let edited = { before: original, values };
      const mergeAndSave = async (stored: Values) => {
        const merged = mergeStoredChanges(edited, { ...edited.before, ...toFormFields(stored) });
        expect(merged.conflicts).toEqual([]);
        edited = merged.edited;
        await save(callAsUser, edited);
      };
      return retryOnConflict({}, ({ stored }) => stored, mergeAndSave);
    },
  };
}
const renderers = [await loadRenderer(asha.call), await loadRenderer(ravi.call)];

const runForBothUsers = (
  run: (renderer: (typeof renderers)[number], userIndex: number) => Promise<unknown>,
) => Promise.all(renderers.map(run));
const repeatInRounds = async (run: (round: number) => Promise<unknown>) => {
  for (let round = 1; round <= ROUNDS; round++) await run(round);
};

const createColoredOption = (label: string) => ({ label, color: NEW_OPTION_COLOR });
const createLeadStage = (label: string) => ({ ...createColoredOption(label), pinned: false });
const shiftTimes = { startTime: "09:00", endTime: "18:00", graceMinutes: 15, isDefault: false };
const textListKeys = [...(Object.keys(PICKLIST_DEFAULTS) as PicklistKey[]), ...secretarialListKeys];

/** Settings that are lists, with a function that creates an entry from its name. */
const LIST_SETTINGS: { [Key in SettingKey]?: (name: string) => unknown } = {
  ...Object.fromEntries(textListKeys.map((key) => [key, String])),
  sla_status: createColoredOption,
  task_sub_status: createColoredOption,
  lead_pipeline_stages: createLeadStage,
  lead_statuses: createLeadStage,
  holidays: (name) => ({ date: "2027-03-22", name }),
  group_manager_groups: (name) => ({ id: name, name }),
  shifts: (name) => ({ id: name, name, ...shiftTimes }),
};
/** Settings with several parts. In each round, the users change different parts to the two returned values. */
const MULTI_PART_SETTINGS: { [Key in SettingKey]?: (round: number) => [object, object] } = {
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

const replacePart = (stored: object | null, part: object) =>
  Object.assign(Array.isArray(stored) ? [...stored] : { ...stored }, part);

test("two users can change each of the firm's settings at the same time, without losing changes", async () => {
  // These settings have a single value, so the last change replaces the others.
  const singleValueKeys = ["compliance_auto_tasks", "weekly_off_days"];
  const testedKeys = [...Object.keys(LIST_SETTINGS), ...Object.keys(MULTI_PART_SETTINGS), ...singleValueKeys];
  expect(testedKeys.toSorted()).toEqual(Object.keys(SETTING_DEFAULTS).toSorted());

  const officeLocation = { lat: 1, lng: 1, address: null, radiusMeters: 100 };
  await renderers[0].changeSetting("office_location", () => officeLocation);

  const lists = Object.entries(LIST_SETTINGS) as [SettingKey, (name: string) => unknown][];
  const multiPartSettings = Object.entries(MULTI_PART_SETTINGS) as [
    SettingKey,
    (round: number) => [object, object],
  ][];
  await repeatInRounds(async (round) => {
    const changeSetting = (key: SettingKey, userIndex: number, change: (stored: never) => unknown) =>
      renderers[userIndex].changeSetting(key, change as never);
    await runForBothUsers((_renderer, userIndex) =>
      Promise.all([
        ...lists.map(([key, createEntry]) =>
          changeSetting(key, userIndex, (stored: unknown[] | null) => [
            ...(stored ?? []),
            createEntry(`${userIndex} in ${round}`),
          ]),
        ),
        ...multiPartSettings.map(([key, getParts]) =>
          changeSetting(key, userIndex, (stored: object | null) =>
            replacePart(stored, getParts(round)[userIndex]),
          ),
        ),
      ]),
    );
    const stored = await asha.call("settings.list", {});
    for (const [key, getParts] of multiPartSettings) {
      expect(stored[key], key).toEqual(getParts(round).reduce(replacePart, stored[key] as object));
    }
  });
  const stored = await asha.call("settings.list", {});
  for (const [key, createEntry] of lists) {
    const added = [0, 1].flatMap((userIndex) =>
      Array.from({ length: ROUNDS }, (_, round) => createEntry(`${userIndex} in ${round + 1}`)),
    );
    expect(stored[key], key).toEqual(expect.arrayContaining(added));
    expect((stored[key] as unknown[]).length, key).toBeLessThanOrEqual(added.length + 9);
  }
}, 120_000);

const billingOrg = await asha.call("billingOrgs.create", { legalName: "Rao & Co." });
const invoiceParties = { billingOrgId: billingOrg.id, clientId: client.id };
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
const auditLine = { description: "Audit", quantity: 1, price: 900 };
const recurringInvoice = await asha.call("recurringInvoiceTemplates.create", {
  ...invoiceParties,
  frequency: "monthly",
  nextRunDate: "2027-03-01",
  lineItemsTemplate: [auditLine],
});
const invoice = await asha.call("invoices.create", {
  ...invoiceParties,
  documentType: "invoice",
  issueDate: "2027-01-05",
  dueDate: "2027-02-05",
  lineItems: [auditLine],
});

/** A form that only sends the changed fields, with their original values. */
const createForm = (
  read: RecordForm["read"],
  op: OperationId,
  id: string,
  toFormFields?: RecordForm["toFormFields"],
): RecordForm => ({
  read,
  toFormFields,
  save: (call, { before, values }) => {
    const changedNames = Object.keys(values).filter((name) => !isSameValue(values[name], before[name]));
    const pickChanged = (from: Values) => Object.fromEntries(changedNames.map((name) => [name, from[name]]));
    return call(op, { id, ...pickChanged(values), madeOf: pickChanged(before) } as never);
  },
});
const findById = <Item extends { id: string }>(items: readonly Item[], { id }: { id: string }) =>
  items.find((item) => item.id === id)!;

type Change = (original: Values, round: number) => Values;
/** Removes an entry from a list, or adds it if it isn't there. */
const toggleEntry =
  (name: string, entry: string): Change =>
  (original) => {
    const list = original[name] as string[];
    const others = list.filter((other) => other !== entry);
    return { ...original, [name]: others.length < list.length ? others : [...list, entry] };
  };
const changePrice =
  (name: string): Change =>
  (original, round) => ({
    ...original,
    [name]: (original[name] as object[]).with(0, { ...auditLine, price: 900 + round }),
  });
const addLine =
  (name: string): Change =>
  (original, round) => ({
    ...original,
    [name]: [...(original[name] as object[]), { ...auditLine, description: `Day ${round}` }],
  });

test.each<[record: string, form: RecordForm, ...changes: [Change, Change]]>([
  [
    "a password portal",
    {
      read: async (call) => {
        const { name, link } = findById((await call("passwordMasters.list", {})).items, portal);
        return { name, link };
      },
      save: (call, { before, values }) =>
        call("passwordMasters.update", { id: portal.id, ...values, madeOf: before } as never),
    },
    (original, round) => ({ ...original, name: `Portal ${round}` }),
    (original, round) => ({ ...original, link: `https://portal.example/${round}` }),
  ],
  [
    "a role's permissions",
    {
      read: async (call) =>
        toRoleFormFields({ grants: listGrants(findById(await call("roles.list", {}), role)) }) as Values,
      toFormFields: toRoleFormFields,
      save: (call, { before, values }) =>
        call("roles.update", {
          id: role.id,
          grants: toRoleGrants(values as never),
          madeOf: { grants: before.grants },
        }),
    },
    toggleEntry("granted", "clients:view"),
    toggleEntry("granted", "task:edit"),
  ],
  [
    "a task's assignees",
    createForm(
      async (call) => {
        const { assigneeIds } = await call("tasks.get", { id: task.id });
        return { assigneeIds };
      },
      "tasks.updateAssignment",
      task.id,
    ),
    toggleEntry("assigneeIds", asha.user.id),
    toggleEntry("assigneeIds", ravi.user.id),
  ],
  [
    "an agent's recipients",
    createForm(
      async (call) => {
        const { recipientRoles } = findById((await call("agentRules.list", {})).items, agent);
        return { recipientRoles };
      },
      "agentRules.update",
      agent.id,
    ),
    toggleEntry("recipientRoles", "client"),
    toggleEntry("recipientRoles", "admin"),
  ],
  [
    "the lines of a recurring invoice",
    createForm(
      async (call) => {
        const { lineItemsTemplate } = await call("recurringInvoiceTemplates.get", {
          id: recurringInvoice.id,
        });
        return { lineItemsTemplate };
      },
      "recurringInvoiceTemplates.update",
      recurringInvoice.id,
    ),
    changePrice("lineItemsTemplate"),
    addLine("lineItemsTemplate"),
  ],
  [
    "the lines of an invoice",
    createForm(
      async (call) => {
        const { lineItems } = await call("invoices.get", { id: invoice.id });
        return toInvoiceFormFields({ lineItems }) as Values;
      },
      "invoices.update",
      invoice.id,
      toInvoiceFormFields as RecordForm["toFormFields"],
    ),
    (original, round) => {
      const [first, ...others] = original.lineItems as object[];
      return { lineItems: [{ ...first, price: 900 + round }, ...others] };
    },
    addLine("lineItems"),
  ],
])(
  "two users can change %s at the same time, without losing changes",
  async (_record, form, firstChange, secondChange) => {
    await repeatInRounds(async (round) => {
      const original = await form.read(asha.call);
      await runForBothUsers((renderer, userIndex) =>
        renderer.saveForm(form, original, [firstChange, secondChange][userIndex](original, round)),
      );
      expect(normalizeValues(await form.read(asha.call)), `round ${round}`).toEqual(
        normalizeValues(firstChange(secondChange(original, round), round)),
      );
    });
  },
);

/** Sorts the lists, and reduces invoice lines to their description and price. */
const normalizeValues = (values: Values) =>
  Object.entries(values).flatMap(([name, value]) => {
    if (name === "grants") return [];
    if (!Array.isArray(value)) return [value];
    return value
      .map((entry) => (entry.description ? `${entry.description} ${entry.price}` : entry))
      .toSorted();
  });

test("two users can change one staff member's permissions at the same time, without losing changes", async () => {
  const { id } = (await server.hire(asha.user, "Employee", "Bina Shah")).user;
  const read = async (call: ApiCall) => (await call("permissionOverrides.get", { id })).overrides;
  const [firstOverride, secondOverride] = (["clients", "task"] as const).map(
    (module) => ({ module, action: "view", effect: "revoke" }) as const,
  );
  await repeatInRounds(async () => {
    const original = await read(asha.call);
    await runForBothUsers((renderer, userIndex) => {
      const override = [firstOverride, secondOverride][userIndex];
      const others = original.filter(({ module }) => module !== override.module);
      const draft = updateDraft(
        {},
        original,
        others.length < original.length ? others : [...original, override],
      );
      return renderer.saveWithRetry(original, read, (call, stored) =>
        call("permissionOverrides.update", {
          id,
          overrides: applyDraft(stored, draft),
          madeOf: { overrides: stored },
        }),
      );
    });
    expect(await read(asha.call)).toHaveLength(original.length === 0 ? 2 : 0);
  });
});
