import { randomUUID } from "node:crypto";
import { createDemoFirm } from "@server/demo/demoFirm";
import { fillMailboxes } from "@server/demo/mail/fillMailboxes";
import { openMailServer } from "@server/demo/mail/openMailServer";
import { OWNER } from "@server/demo/staff";
import { handlers } from "@server/handlers";
import { logEntityTypeOf } from "@server/store/log";
import { type RecordOf, type TableName, tableNames, tableOf } from "@server/store/tables";
import { pendingAgentMailTables } from "@server/store/tables/agents";
import { answeredRequestTables } from "@server/store/tables/answeredRequests";
import { dailyAmountTables } from "@server/store/tables/dailyAmounts";
import { platformTables } from "@server/store/tables/platform";
import { RefusedCall, startTestServer } from "@server/testing";
import { afterAll, expect, test } from "vitest";
import { AFFECTED, ALWAYS_AFFECTED } from "@/contract/constants/liveResources";
import { grantableModules, permissionActions } from "@/contract/constants/permissions";
import { objectFields, type Schema } from "@/contract/fields";
import { longLists } from "@/contract/listChanges";
import { type OperationId, operationRegistry } from "@/contract/registry";
import { Authenticator } from "./authentication";
import { authorizeRequest } from "./authorizeRequest";

/**
 * Calls all operations with the ids of records that the caller mustn't see or change: as the owner of another firm, as
 * a staff member who may see only their own records, and in the portal as another client's contact. The demo firm has
 * records in nearly all tables. The missing ones are added below.
 */
const mail = await openMailServer();
afterAll(() => mail.close());
const server = await startTestServer({ mailHosts: mail.hosts });
const { context } = server;
createDemoFirm(context);
await fillMailboxes(mail.state, context.clock);
const { user: owner, accessToken } = await server.signIn(OWNER.email);
const asOwner = server.callAs(accessToken);
const firm = context.store.firm(owner.tenantId!, { id: owner.id, now: context.clock.now });
const client = firm.get("clients", firm.list("clientPasswords")[0].clientId)!;
const { id: anyId } = firm.add("secrets", {
  userId: owner.id,
  ownerType: "client",
  ownerId: client.id,
  label: `Locker of ${client.businessName}`,
  sealed: context.vault.encrypt("4711"),
});
// All staff members with a right to registers may see companies that belong to no client.
for (const { id, clientId } of firm.list("secretarialCompanies")) {
  if (!clientId) firm.remove("secretarialCompanies", id);
}
await asOwner("timesheet.startTimer", { taskId: firm.list("tasks")[0].id });
firm.write("answeredRequests", {
  id: `${owner.id} key`,
  digest: "",
  at: context.clock.now(),
  answer: client,
});
const item = { entityType: "probe_item", entityId: anyId, data: { label: "A" } };
await asOwner("sync.push", {
  deviceId: "desk",
  schemaVersion: 1,
  changes: [{ ...item, changeId: anyId, op: "upsert", baseVersion: null }],
});

type StoredRecord = Record<string, unknown> & { id: string };
const listRecords = (table: TableName) => firm.list(table as "clients") as unknown as StoredRecord[];
/** These tables are used only by the server itself. */
const SERVER_TABLES = {
  ...platformTables,
  ...answeredRequestTables,
  ...dailyAmountTables,
  ...pendingAgentMailTables,
};
const firmTables = tableNames.filter((table) => !(table in SERVER_TABLES));
/** Prefers records of the same client, so that the ids in one input belong together. */
const chooseExample = (records: StoredRecord[]) =>
  records.find(({ clientId }) => clientId === client.id) ?? records[0];
const exampleRecords = new Map<string, StoredRecord | undefined>(
  firmTables.map((table) => [table, chooseExample(listRecords(table))]),
);

/** The tables of the records that `id` refers to, if these differ from the operation's own table. */
const TABLES_FOR_ID: Record<string, string> = {
  attendance: "staff",
  chat: "messages",
  permissionOverrides: "staff",
  portalChat: "sharedFiles",
  portalDocuments: "clientDocuments",
  portalInvoices: "invoices",
  portalLedger: "clients",
  portalTaskDocumentRequests: "taskDocumentRequests",
  team: "staff",
};
const links = new Map(
  firmTables.flatMap((table) => Object.entries({ ...tableOf(table).references, ...tableOf(table).parents })),
);
/** The table whose records a field refers to, such as "clients" for "clientId". */
function findReferencedTable(field: string, tableName: string, isOptional: boolean): string {
  // In lists, the optional `id` is that of a staff member.
  if (field === "id") return isOptional ? "staff" : (TABLES_FOR_ID[tableName] ?? tableName);
  if (field === "accountId") return "emailAccounts";
  const entity = field.replace(/Ids?$/, "").toLowerCase();
  const named = firmTables.find((table) => logEntityTypeOf(table).toLowerCase().endsWith(entity));
  return links.get(field) ?? links.get(`${field}s`) ?? named ?? "clients";
}

const DAY = "2027-01-05";
const SAMPLE_VALUES = [
  DAY,
  "2027-01",
  "2027-01-05T04:00:00Z",
  "me@firm.example",
  "09:30",
  "123456",
  "word",
  2026,
  1,
  true,
  {},
];
/** A valid value for a field. It refers to an existing record if possible. Other optional fields are left out. */
function createValue(tableName: string, field: string, schema: Schema): unknown {
  const accepts = (value: unknown) => schema.safeParse(value).success;
  const isOptional = accepts(undefined);
  const exampleValue = exampleRecords.get(tableName)?.[field];
  if (accepts(anyId) && !accepts(DAY)) {
    return (
      (field !== "id" && exampleValue) ||
      exampleRecords.get(findReferencedTable(field, tableName, isOptional))?.id
    );
  }
  const { element, options } = schema as { element?: Schema; options?: readonly unknown[] };
  if (element) return [createValue(tableName, field, element)];
  if (isOptional) return undefined;
  if (Object.keys(objectFields(schema)).length > 0) return createInput(tableName, schema);
  return [field === "from" ? "2026-12-01" : DAY, ...SAMPLE_VALUES, options?.at(-1), exampleValue].find(
    accepts,
  );
}
/** Returns "secretarialRecords" for "secretarial.records.create". */
const getTableName = (operation: string) =>
  operation.replace(/\.\w+$/, "").replace(/\.(\w)/, (_, letter: string) => letter.toUpperCase());
const createInput = (tableName: string, input: Schema): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries(objectFields(input)).map(([field, schema]) => [
      field,
      createValue(tableName, field, schema),
    ]),
  );

/** These operations store ids without checking them, or refuse single rows of their input. */
const UNCHECKED_OPERATIONS = [
  "clients.import",
  "notes.save",
  "sync.push",
  "team.import",
  "vault.storeSecret",
];
/**
 * The demo firm has no logo and no files in its chat. Results of the GST database and drawn reports aren't records.
 * Mails are no records either: their ids contain the mailbox.
 */
const OPERATIONS_WITHOUT_ANSWER = [
  "billingOrgs.getLogo",
  "chat.getAttachment",
  "emailMessages.get",
  "emailMessages.thread",
  "emailMessages.attachment",
  "gstin.lookup",
  "secretarial.reportPdf",
];
const staffOperations = [...operationRegistry.values()].filter(
  ({ id }) => !["public", "signedIn", "platform", "portal", undefined].includes(handlers[id]?.right),
);

/**
 * The ids of all records in these tables, except for ids that other tables contain too. For example, the notes of a
 * staff member have the member's id.
 */
function listUniqueIds(tables: readonly TableName[]): ReadonlySet<string> {
  const idsIn = (some: readonly TableName[]) =>
    some.flatMap((table) => listRecords(table).map(({ id }) => id));
  const shared = new Set(idsIn(firmTables.filter((table) => !tables.includes(table))));
  return new Set(idsIn(tables).filter((id) => !shared.has(id)));
}

/**
 * Calls all operations as a user who may neither see nor change the records with these ids. Returns the operations that
 * allowed it. Lists for staff members may leave out the records, but the portal must refuse their ids.
 */
async function callAllOperations(
  call: typeof asOwner,
  ids: ReadonlySet<string>,
  { operations = staffOperations, asInsider = asOwner, name = client.businessName, isPortal = false } = {},
) {
  for (const session of context.store.server.list("sessions")) {
    context.store.server.write("sessions", { ...session, steppedUpUntil: "2028" });
  }
  const containsForeignData = (text: string) =>
    text.includes(name) || text.match(/[0-9a-f]{8}-[0-9a-f-]{27}/g)?.some((id) => ids.has(id));

  const known = new Map<TableName, { version: number; text: string }>();
  const textOf = (table: TableName) => {
    const version = context.store.tableVersion(firm.id, table);
    if (known.get(table)?.version !== version) {
      const records = listRecords(table).filter(({ id }) => ids.has(id));
      known.set(table, { version, text: JSON.stringify(records) });
    }
    return known.get(table)!.text;
  };

  const faults: string[] = [];
  const unanswered: string[] = [];
  for (const { id, method, input } of operations) {
    const given = createInput(getTableName(id), input);
    const callOperation = (as: typeof asOwner) =>
      as(id as OperationId, given as never).then(JSON.stringify, (error) => {
        if (!(error instanceof RefusedCall)) throw error;
        return undefined;
      });
    const isAnswered = method === "GET" ? await callOperation(asInsider) : input.safeParse(given).success;
    if (!isAnswered) unanswered.push(id);
    const before = firmTables.map(textOf);
    const answer = await callOperation(call);
    const isInputAccepted = (isPortal || method === "POST") && containsForeignData(JSON.stringify(given));
    if (answer && !UNCHECKED_OPERATIONS.includes(id) && (isInputAccepted || containsForeignData(answer)))
      faults.push(id);
    const changed = firmTables.filter((table, index) => textOf(table) !== before[index]);
    faults.push(...changed.map((table) => `${id} changes ${table}`));
  }
  return { faults, unanswered };
}

/** The app's cache key of an operation, if it differs from the operation's own table. */
const CACHE_KEYS: Record<string, string> = {
  agentFireLog: "agentRules",
  clientAgreementAttachments: "clientAgreements",
  invoiceFollowUps: "invoiceLinks",
  invoiceTaskLinks: "invoiceLinks",
  invoiceUserLinks: "invoiceLinks",
  permissionOverrides: "team",
  roles: "team",
  secretarialCompanies: "secretarialCompanies",
};

test("the app reloads an answer when records change that it contains", async () => {
  const authenticator = new Authenticator(context);
  const missingRefreshes = new Set<string>();
  for (const { id, method, input, output } of staffOperations) {
    const tableName = getTableName(id);
    const cacheKey = CACHE_KEYS[tableName] ?? id.split(".")[0];
    // Files aren't cached, and chats have events of their own.
    const isCached =
      method === "GET" &&
      !OPERATIONS_WITHOUT_ANSWER.includes(id) &&
      !("base64Data" in objectFields(output)) &&
      cacheKey !== "chat";
    if (!isCached || ALWAYS_AFFECTED.some((always) => always === cacheKey)) continue;
    const { staffAccess, run } = authorizeRequest(context, authenticator, handlers[id]!, {
      authorization: `Bearer ${accessToken}`,
    });
    await run(input.parse(createInput(tableName, input)));
    for (const table of staffAccess!.firm.dependencies.shownTables) {
      const { resource, shownIn } = tableOf(table);
      const changedResources = [resource, shownIn && tableOf(shownIn.table as TableName).resource];
      const refreshed = changedResources.flatMap((each): readonly string[] => (each ? AFFECTED[each] : []));
      if (!refreshed.includes(cacheKey)) missingRefreshes.add(`${resource ?? table}: ${cacheKey}`);
    }
  }
  // Only its owner can see a mailbox, and the owner's window reloads it anyway.
  expect([...missingRefreshes]).toEqual(["emailAccounts: emailAccounts"]);
});

test("reuses the unchanged items of long lists", async () => {
  const authenticator = new Authenticator(context);
  const read = async () => {
    const lists = new Map<string, readonly object[]>();
    for (const id of longLists) {
      const { run } = authorizeRequest(context, authenticator, handlers[id], {
        authorization: `Bearer ${accessToken}`,
      });
      const { items } = (await run(operationRegistry.get(id)!.input.parse({}))) as { items: object[] };
      lists.set(id, items);
    }
    return lists;
  };
  const before = await read();
  await server.hire(owner, "Employee", "Divya Rao");
  const changedLists: string[] = [];
  for (const [id, items] of await read()) {
    const known = new Set(before.get(id));
    const changedItems = items.filter((item) => !known.has(item) || !Object.isFrozen(item));
    // Direct conversations contain the names of both users.
    if (changedItems.length > 5 || changedItems.length === items.length) changedLists.push(id);
  }
  expect(changedLists).toEqual([]);
});

/** Staff members who can see a client or task may comment on it and log time. */
const ALLOWED_WITH_VIEW_RIGHT = [
  "clientNotes.create",
  "clientNotes.delete",
  "taskComments.create",
  "taskComments.setPinned",
  "taskComments.delete",
  "timesheet.startTimer",
  "timesheet.stopTimer",
];

test("the right to view allows no changes", () => {
  const open = staffOperations.filter(
    ({ id, method }) => method === "POST" && handlers[id]?.right.endsWith(":view"),
  );
  expect(open.map(({ id }) => id)).toEqual(ALLOWED_WITH_VIEW_RIGHT);
});

/** Returns copies of an input, in each of which one id is replaced by another one. */
function replaceEachId(sent: unknown, others: ReadonlyMap<string, string>): readonly unknown[] {
  if (typeof sent === "string") return others.has(sent) ? [others.get(sent)] : [];
  if (typeof sent !== "object" || sent === null) return [];
  return Object.entries(sent).flatMap(([key, value]) =>
    replaceEachId(value, others).map((other) =>
      Array.isArray(sent) ? sent.with(Number(key), other) : { ...sent, [key]: other },
    ),
  );
}

/** Calls all changes with inputs in which one id is replaced. Returns the fields in which such an id was stored. */
async function findFieldsWithIds(others: ReadonlyMap<string, string>): Promise<string[]> {
  for (const { id, method, input } of staffOperations) {
    if (method === "GET" || UNCHECKED_OPERATIONS.includes(id)) continue;
    for (const sent of replaceEachId(createInput(getTableName(id), input), others)) {
      await asOwner(id as OperationId, sent as never).catch((error) =>
        expect(error).toBeInstanceOf(RefusedCall),
      );
    }
  }
  const otherIds = new Set(others.values());
  const containsOtherId = (value: unknown) =>
    JSON.stringify(value)
      ?.match(/[0-9a-f-]{36}/g)
      ?.some((id) => otherIds.has(id));
  const fieldNames = firmTables.flatMap((table) =>
    listRecords(table)
      .filter(({ id }) => !otherIds.has(id))
      .flatMap((record) =>
        Object.keys(record)
          .filter((field) => containsOtherId(record[field]))
          .map((field) => `${table}.${field}`),
      ),
  );
  return [...new Set(fieldNames)];
}

test("records can't refer to records of another firm", async () => {
  const { user } = await server.openFirm("Menon LLP", "kavita@menon.example");
  const otherFirm = context.store.firm(user.tenantId!, { id: user.id, now: context.clock.now });
  const otherFirmIds = new Map<string, string>();
  for (const [table, record] of exampleRecords) {
    const copy = { ...record, id: randomUUID() } as RecordOf<"clients">;
    const { id } = otherFirm.write(table as "clients", copy);
    for (const own of listRecords(table as TableName)) otherFirmIds.set(own.id, id);
  }
  // The lines of an invoice aren't records.
  expect(
    (await findFieldsWithIds(otherFirmIds)).filter((field) => field !== "tasks.invoiceLineItemId"),
  ).toEqual([]);
});

test("nothing new can be assigned to former staff members", async () => {
  const formerMember = await server.hire(owner, "Employee", "Kiran Rao");
  await asOwner("team.deactivate", { id: formerMember.user.id });
  const staff = listRecords("staff").filter(({ id }) => id !== formerMember.user.id);
  // Work and expenses from the member's time at the firm may still be recorded. Others may write to former members, and
  // reactivate them.
  const allowedFields = [
    "attendance.userId",
    "conversations.memberIds",
    "permissionOverrides.userId",
    "taskExpenses.employeeId",
  ];
  expect(
    (await findFieldsWithIds(new Map(staff.map(({ id }) => [id, formerMember.user.id])))).sort(),
  ).toEqual(allowedFields);
});

test("nobody can see or change another firm's records", async () => {
  const tablesWithoutExample = firmTables.filter((table) => !exampleRecords.get(table));
  // The test is complete only if there is a record in each table.
  expect(tablesWithoutExample).toEqual([]);
  const otherOwner = await server.openFirm("Rao & Co.", "asha@rao.example");
  const { faults, unanswered } = await callAllOperations(otherOwner.call, listUniqueIds(firmTables));
  expect.soft(faults).toEqual([]);
  // If the owner gets no answer either, the operation wasn't tested.
  expect(unanswered).toEqual(OPERATIONS_WITHOUT_ANSWER);
});

/** All staff members may see these records. */
const VISIBLE_TO_ALL_STAFF: readonly TableName[] = [
  "staff",
  "roles",
  "settings",
  "services",
  "serviceCategories",
  "clientGroupCategories",
  "passwordMasters",
  "billingOrgs",
  "bankAccounts",
  "notices",
  "secretarialTemplates",
  "agentRules",
  "agentMessageTemplates",
];

test("staff members limited to their own records see no others, not even in the audit log", async () => {
  const restricted = { clientAccessRestriction: "assigned", leadsAccessRestriction: "assigned" };
  await asOwner("settings.set", { key: "access_controls", scope: "tenant", value: restricted });
  // Deleting a service also removes it from the clients of other staff members.
  const modules = grantableModules.filter((module) => !["settings", "team", "services"].includes(module));
  const grants = modules.flatMap((module) =>
    permissionActions.map((action) => ({ module, action, scope: "own" as const })),
  );
  await asOwner("roles.create", { name: "Own records", grants });
  const colleague = await server.hire(owner, "Own records", "Zoya Khan");
  const { faults } = await callAllOperations(
    colleague.call,
    listUniqueIds(firmTables.filter((table) => !VISIBLE_TO_ALL_STAFF.includes(table))),
  );
  expect(faults).toEqual([]);
});

/** Staff members may add these records to all clients that they can see. The new records are their own. */
const ALLOWED_FOR_VISIBLE_CLIENTS = [
  "payments.record",
  "reimbursement.create",
  "secretarial.records.create",
  "tasks.generateFromCompliance",
  "todos.create",
];
function addsRecordToClient(operation: string): boolean {
  const table = tableNames.find((name) => operation.endsWith(".create") && name === getTableName(operation));
  return table !== undefined && Object.values(tableOf(table).parents).includes("clients");
}

test("shared clients and tasks can be changed only by their own staff, and their passwords can't be read", async () => {
  await asOwner("settings.set", {
    key: "access_controls",
    scope: "tenant",
    value: { taskAccessRestriction: "all" },
  });
  const colleague = await server.hire(owner, "Own records", "Zara Khan");
  const others = listUniqueIds(
    firmTables.filter((table) => ![...VISIBLE_TO_ALL_STAFF, "documentSeries"].includes(table)),
  );
  const operations = staffOperations.filter(({ method }) => method === "POST");
  const isAllowedWithViewRight = (fault: string) => ALLOWED_WITH_VIEW_RIGHT.includes(fault.split(" ")[0]);
  const checkAllOperations = async () => {
    const { faults } = await callAllOperations(colleague.call, others, { operations });
    expect
      .soft(faults.filter((fault) => !isAllowedWithViewRight(fault) && !addsRecordToClient(fault)))
      .toEqual(ALLOWED_FOR_VISIBLE_CLIENTS);
  };
  await checkAllOperations();
  // Adding records that name the member mustn't give them more access.
  const ownIds = new Map(listRecords("staff").map(({ id }) => [id, colleague.user.id]));
  for (const { id, input } of operations) {
    for (const sent of replaceEachId(createInput(getTableName(id), input), ownIds)) {
      await colleague
        .call(id as OperationId, sent as never)
        .catch((error) => expect(error).toBeInstanceOf(RefusedCall));
    }
  }
  await checkAllOperations();
});

test("staff members who are no longer assigned to a client can't change its records, not even those that they added", async () => {
  const { call, user } = await server.hire(owner, "Own records", "Kiran Rao");
  const assignment = { clientId: client.id, userId: user.id, role: "Assignee" } as const;
  const { id } = await asOwner("clientAssignees.add", assignment);
  const before = listUniqueIds(firmTables);
  const operations = staffOperations.filter(({ method }) => method === "POST");
  const isAdding = (operation: string) => /\.(create|add|upload|record)\w*$/.test(operation);
  for (const { id: operation, input } of operations.filter((each) => isAdding(each.id))) {
    const given = createInput(getTableName(operation), input) as never;
    await call(operation as OperationId, given).catch((error) => expect(error).toBeInstanceOf(RefusedCall));
  }
  await asOwner("clientAssignees.remove", { id });

  const known = new Map(exampleRecords);
  const isAddedByMember = (record: StoredRecord) => record.clientId === client.id && !before.has(record.id);
  const added = firmTables.filter((table) => listRecords(table).some(isAddedByMember));
  for (const table of added) exampleRecords.set(table, listRecords(table).find(isAddedByMember));
  expect(added).toEqual(expect.arrayContaining(["clientAgreements", "clientPasswords", "dsc", "invoices"]));
  const { faults } = await callAllOperations(call, listUniqueIds(added), { operations });
  expect(
    faults.filter((fault) => !ALLOWED_WITH_VIEW_RIGHT.includes(fault.split(" ")[0]) && !isAdding(fault)),
  ).toEqual([]);
  for (const [table, record] of known) exampleRecords.set(table, record);
});

test("the rights to a module give access to all of its data, but to no other module", async () => {
  await asOwner("roles.create", { name: "One module", grants: [] });
  const { call } = await server.hire(owner, "One module", "Neel Rao");
  const others = listUniqueIds(firmTables.filter((table) => !VISIBLE_TO_ALL_STAFF.includes(table)));
  expect((await callAllOperations(call, others)).faults).toEqual([]);

  const role = firm.find("roles", { name: "One module" })!;
  for (const module of grantableModules) {
    const grants = permissionActions.map((action) => ({ module, action, scope: "all" as const }));
    firm.write("roles", { ...role, grants });
    const read = staffOperations.filter(
      ({ id, method }) => method === "GET" && handlers[id]!.right.startsWith(`${module}:`),
    );
    for (const { id, input } of read) {
      // Each PDF contains the time at which it was created.
      if (id === "invoices.downloadPdf") continue;
      const given = createInput(getTableName(id), input) as never;
      const answer = (as: typeof asOwner) =>
        as(id as OperationId, given).catch((refusal: RefusedCall) => refusal.message);
      expect([id, await answer(call)]).toEqual([id, await answer(asOwner)]);
    }
  }
});

test("contacts can't see or change records of other clients", async () => {
  const vikram = await server.openPortal("vikram.desai@family.example");
  const [{ id: clientId, businessName: name }] = vikram.identity.clients;
  const { id: conversationId } = await vikram.call("portalChat.getConversation", { clientId });
  const file = { fileName: "a.csv", mimeType: "text/csv", base64Data: "QQ==", kind: "file" } as const;
  const { attachment } = await vikram.call("portalChat.uploadAttachment", {
    clientId,
    conversationId,
    ...file,
  });

  // All test inputs now refer to this client's records.
  const tasks = new Set(firm.list("tasks", { clientId }).map(({ id }) => id));
  const isOfClient = (record: StoredRecord) =>
    [record.id, record.clientId, record.conversationId].includes(clientId) || tasks.has(`${record.taskId}`);
  const his = firmTables.map((table) => [table, listRecords(table).filter(isOfClient)] as const);
  for (const [table, records] of his) if (records.length > 0) exampleRecords.set(table, records[0]);
  // The latest invoice may be a draft, which the portal doesn't show.
  const isSent = (record: StoredRecord) => isOfClient(record) && Boolean(record.sentAt);
  exampleRecords.set("invoices", listRecords("invoices").find(isSent));
  exampleRecords.set("sharedFiles", { id: attachment!.id });

  const contact = { firstName: "Zoya", email: "zoya@other.example", hasPortalAccess: true };
  const others = firm
    .list("clients")
    .filter(({ id }) => !vikram.identity.clients.some((own) => own.id === id));
  await asOwner("clientContacts.create", { ...contact, clientId: others[0].id });
  const zoya = await server.openPortal(contact.email);
  const ids = new Set(his.flatMap(([, records]) => records.map(({ id }) => id)));
  const operations = [...operationRegistry.values()].filter(({ id }) => handlers[id]?.right === "portal");
  const { faults, unanswered } = await callAllOperations(zoya.call, ids, {
    operations,
    asInsider: vikram.call,
    name,
    isPortal: true,
  });
  expect([operations.length, faults, unanswered]).toEqual([24, [], []]);
});
