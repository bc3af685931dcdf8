import { randomUUID } from "node:crypto";
import { areas } from "@server/areas";
import { openDemoFirm } from "@server/demo/demoFirm";
import { fillMailboxes } from "@server/demo/mail/fillMailboxes";
import { openMailServer } from "@server/demo/mail/openMailServer";
import { OWNER } from "@server/demo/staff";
import { entityOf } from "@server/store/log";
import { type RecordOf, type TableName, tableNames, tableOf } from "@server/store/tables";
import { firingTables } from "@server/store/tables/agents";
import { answeredRequestTables } from "@server/store/tables/answeredRequests";
import { dailyAmountTables } from "@server/store/tables/dailyAmounts";
import { platformTables } from "@server/store/tables/platform";
import { Refused, startTestServer } from "@server/testing";
import { afterAll, expect, test } from "vitest";
import { AFFECTED, ALWAYS } from "@/contract/choices/liveResources";
import { grantableModules, permissionActions } from "@/contract/choices/permissions";
import { fieldsIn, type Shape } from "@/contract/fields";
import { longLists } from "@/contract/heldLists";
import { type OperationId, operationRegistry } from "@/contract/registry";
import { admit } from "./admission";
import { Callers } from "./callers";

/**
 * Asks every operation that is built for somebody else's records, by their own ids: as a stranger of another firm, and as
 * a colleague who may see only his own, each time after the owner has read the same. In the portal another client's
 * contact asks. The demo firm has records of every kind, but for what no screen shows and what nobody leaves running.
 */
const mail = await openMailServer();
afterAll(() => mail.close());
const server = await startTestServer({ mailHosts: mail.hosts });
const { desk } = server;
openDemoFirm(desk);
await fillMailboxes(mail.office, desk.clock);
const { user: owner, accessToken } = await server.signIn(OWNER.email);
const asOwner = server.as(accessToken);
const firm = desk.store.firm(owner.tenantId!, { id: owner.id, now: desk.clock.now });
const client = firm.get("clients", firm.list("clientPasswords")[0].clientId)!;
const { id: anyId } = firm.add("secrets", {
  userId: owner.id,
  ownerType: "client",
  ownerId: client.id,
  label: `Locker of ${client.businessName}`,
  sealed: desk.vault.seal("4711"),
});
// A company that is no client's is there for all who see registers.
for (const { id, clientId } of firm.list("secretarialCompanies")) {
  if (!clientId) firm.remove("secretarialCompanies", id);
}
await asOwner("timesheet.startTimer", { taskId: firm.list("tasks")[0].id });
firm.write("answeredRequests", { id: `${owner.id} key`, digest: "", at: desk.clock.now(), answer: client });
const item = { entityType: "probe_item", entityId: anyId, data: { label: "A" } };
await asOwner("sync.push", {
  deviceId: "desk",
  schemaVersion: 1,
  changes: [{ ...item, changeId: anyId, op: "upsert", baseVersion: null }],
});

type Kept = Record<string, unknown> & { id: string };
const recordsOf = (table: TableName) => firm.list(table as "clients") as unknown as Kept[];
/** What only the server itself reads. */
const serversOwn = { ...platformTables, ...answeredRequestTables, ...dailyAmountTables, ...firingTables };
const ofFirm = tableNames.filter((table) => !(table in serversOwn));
/** Of one client where he has such a record, so that one thing may open another. */
const firstOf = (records: Kept[]) => records.find(({ clientId }) => clientId === client.id) ?? records[0];
const first = new Map<string, Kept | undefined>(ofFirm.map((table) => [table, firstOf(recordsOf(table))]));

/** Whose records an operation calls just `id`, where these aren't in the table of its family's name. */
const NAMED_BY_ID: Record<string, string> = {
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
  ofFirm.flatMap((table) => Object.entries({ ...tableOf(table).refers, ...tableOf(table).of })),
);
/** Whose records a field names: the clients for "clientId", the recurring invoices for "templateId". */
function namedBy(field: string, family: string, isOptional: boolean): string {
  // A list takes the id of a person whose records are asked for.
  if (field === "id") return isOptional ? "staff" : (NAMED_BY_ID[family] ?? family);
  if (field === "accountId") return "emailAccounts";
  const entity = field.replace(/Ids?$/, "").toLowerCase();
  const named = ofFirm.find((table) => entityOf(table).toLowerCase().endsWith(entity));
  return links.get(field) ?? links.get(`${field}s`) ?? named ?? "clients";
}

const DAY = "2027-01-05";
const ANYTHING = [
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
/** A value for a field. It names a record that is there wherever it can, and leaves out what needn't be sent otherwise. */
function valueFor(family: string, field: string, shape: Shape): unknown {
  const takes = (value: unknown) => shape.safeParse(value).success;
  const isOptional = takes(undefined);
  const known = first.get(family)?.[field];
  if (takes(anyId) && !takes(DAY)) {
    return (field !== "id" && known) || first.get(namedBy(field, family, isOptional))?.id;
  }
  const { element, options } = shape as { element?: Shape; options?: readonly unknown[] };
  if (element) return [valueFor(family, field, element)];
  if (isOptional) return undefined;
  if (Object.keys(fieldsIn(shape)).length > 0) return inputFor(family, shape);
  return [field === "from" ? "2026-12-01" : DAY, ...ANYTHING, options?.at(-1), known].find(takes);
}
/** The table's name is made of both parts of a family: "secretarialRecords" for "secretarial.records.create". */
const familyOf = (operation: string) =>
  operation.replace(/\.\w+$/, "").replace(/\.(\w)/, (_, letter: string) => letter.toUpperCase());
const inputFor = (family: string, input: Shape): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries(fieldsIn(input)).map(([field, shape]) => [field, valueFor(family, field, shape)]),
  );

/** They keep what they are given without looking it up, or refuse it row by row. */
const FREE = ["clients.import", "notes.save", "sync.push", "team.import", "vault.storeSecret"];
/**
 * The demo firm has no logo and no file in its chat, the GST database tells everybody the same, and a report draws what
 * it is given. A mail is no record: its id says in whose mailbox it lies.
 */
const UNANSWERED = [
  "billingOrgs.getLogo",
  "chat.getAttachment",
  "emailMessages.get",
  "emailMessages.thread",
  "emailMessages.attachment",
  "gstin.lookup",
  "secretarial.reportPdf",
];
const asked = [...operationRegistry.values()].filter(
  ({ id }) => !["nobody", "signedIn", "platform", "portal", undefined].includes(areas[id]?.right),
);

/** The ids of all records in these tables. Somebody's notes have his own id, which stands elsewhere too. */
function idsOf(tables: readonly TableName[]): ReadonlySet<string> {
  const idsIn = (some: readonly TableName[]) => some.flatMap((table) => recordsOf(table).map(({ id }) => id));
  const shared = new Set(idsIn(ofFirm.filter((table) => !tables.includes(table))));
  return new Set(idsIn(tables).filter((id) => !shared.has(id)));
}

/**
 * Asks for all there is, as somebody who should neither see nor change these records. Colleagues may get a list without
 * them, while the portal refuses whoever names them.
 */
async function walk(
  call: typeof asOwner,
  ids: ReadonlySet<string>,
  { operations = asked, asInsider = asOwner, name = client.businessName, isPortal = false } = {},
) {
  for (const session of desk.store.server.list("sessions")) {
    desk.store.server.write("sessions", { ...session, steppedUpUntil: "2028" });
  }
  const isNamedIn = (text: string) =>
    text.includes(name) || text.match(/[0-9a-f]{8}-[0-9a-f-]{27}/g)?.some((id) => ids.has(id));

  const known = new Map<TableName, { version: number; text: string }>();
  const textOf = (table: TableName) => {
    const version = desk.store.version(firm.id, table);
    if (known.get(table)?.version !== version) {
      const records = recordsOf(table).filter(({ id }) => ids.has(id));
      known.set(table, { version, text: JSON.stringify(records) });
    }
    return known.get(table)!.text;
  };

  const faults: string[] = [];
  const unanswered: string[] = [];
  for (const { id, method, input } of operations) {
    const given = inputFor(familyOf(id), input);
    const ask = (as: typeof asOwner) =>
      as(id as OperationId, given as never).then(JSON.stringify, (error) => {
        if (!(error instanceof Refused)) throw error;
        return undefined;
      });
    const isAnswered = method === "GET" ? await ask(asInsider) : input.safeParse(given).success;
    if (!isAnswered) unanswered.push(id);
    const before = ofFirm.map(textOf);
    const answer = await ask(call);
    const isTaken = (isPortal || method === "POST") && isNamedIn(JSON.stringify(given));
    if (answer && !FREE.includes(id) && (isTaken || isNamedIn(answer))) faults.push(id);
    const changed = ofFirm.filter((table, index) => textOf(table) !== before[index]);
    faults.push(...changed.map((table) => `${id} changes ${table}`));
  }
  return { faults, unanswered };
}

/** Where the page keeps an answer, if not under its family's name. */
const KEPT_UNDER: Record<string, string> = {
  agentFireLog: "agentRules",
  clientAgreementAttachments: "clientAgreements",
  invoiceFollowUps: "invoiceLinks",
  invoiceTaskLinks: "invoiceLinks",
  invoiceUserLinks: "invoiceLinks",
  permissionOverrides: "team",
  roles: "team",
  secretarialCompanies: "secretarialCompanies",
};

test("what an answer shows of other records loads it again when they change", async () => {
  const callers = new Callers(desk);
  const forgotten = new Set<string>();
  for (const { id, method, input, output } of asked) {
    const family = familyOf(id);
    const root = KEPT_UNDER[family] ?? id.split(".")[0];
    // A file is read anew each time, and a chat has events of its own.
    const isKept =
      method === "GET" && !UNANSWERED.includes(id) && !("base64Data" in fieldsIn(output)) && root !== "chat";
    if (!isKept || ALWAYS.some((always) => always === root)) continue;
    const { asker, run } = admit(desk, callers, areas[id]!, { authorization: `Bearer ${accessToken}` });
    await run(input.parse(inputFor(family, input)));
    for (const table of asker!.firm.reading.shown) {
      const { resource, shownIn } = tableOf(table);
      const told = [resource, shownIn && tableOf(shownIn.table as TableName).resource];
      const refreshed = told.flatMap((each): readonly string[] => (each ? AFFECTED[each] : []));
      if (!refreshed.includes(root)) forgotten.add(`${resource ?? table}: ${root}`);
    }
  }
  // Nobody but its owner sees a mailbox, and his window asks for it again by itself.
  expect([...forgotten]).toEqual(["emailAccounts: emailAccounts"]);
});

test("of a long list only the records that have changed are made anew", async () => {
  const callers = new Callers(desk);
  const read = async () => {
    const lists = new Map<string, readonly object[]>();
    for (const id of longLists) {
      const { run } = admit(desk, callers, areas[id], { authorization: `Bearer ${accessToken}` });
      const { items } = (await run(operationRegistry.get(id)!.input.parse({}))) as { items: object[] };
      lists.set(id, items);
    }
    return lists;
  };
  const before = await read();
  await server.hire(owner, "Employee", "Divya Rao");
  const whole: string[] = [];
  for (const [id, items] of await read()) {
    const known = new Set(before.get(id));
    const anew = items.filter((item) => !known.has(item) || !Object.isFrozen(item));
    // What is said between two names both.
    if (anew.length > 5 || anew.length === items.length) whole.push(id);
  }
  expect(whole).toEqual([]);
});

/** Whoever sees a client or a task may say something to it, and times his work on it. */
const DONE_BY_VIEWERS = [
  "clientNotes.create",
  "clientNotes.delete",
  "taskComments.create",
  "taskComments.setPinned",
  "taskComments.delete",
  "timesheet.startTimer",
  "timesheet.stopTimer",
];

test("the right to view changes nothing", () => {
  const open = asked.filter(({ id, method }) => method === "POST" && areas[id]?.right.endsWith(":view"));
  expect(open.map(({ id }) => id)).toEqual(DONE_BY_VIEWERS);
});

/** What is sent, with another id in place of one of those in it: once for each. */
function withOneOther(sent: unknown, others: ReadonlyMap<string, string>): readonly unknown[] {
  if (typeof sent === "string") return others.has(sent) ? [others.get(sent)] : [];
  if (typeof sent !== "object" || sent === null) return [];
  return Object.entries(sent).flatMap(([key, value]) =>
    withOneOther(value, others).map((other) =>
      Array.isArray(sent) ? sent.with(Number(key), other) : { ...sent, [key]: other },
    ),
  );
}

/** Sends all that is sent otherwise with one id replaced, each in turn, and answers which fields come to name another. */
async function fieldsNaming(others: ReadonlyMap<string, string>): Promise<string[]> {
  for (const { id, method, input } of asked) {
    if (method === "GET" || FREE.includes(id)) continue;
    for (const sent of withOneOther(inputFor(familyOf(id), input), others)) {
      await asOwner(id as OperationId, sent as never).catch((error) => expect(error).toBeInstanceOf(Refused));
    }
  }
  const meant = new Set(others.values());
  const isNaming = (value: unknown) =>
    JSON.stringify(value)
      ?.match(/[0-9a-f-]{36}/g)
      ?.some((id) => meant.has(id));
  const naming = ofFirm.flatMap((table) =>
    recordsOf(table)
      .filter(({ id }) => !meant.has(id))
      .flatMap((record) =>
        Object.keys(record)
          .filter((field) => isNaming(record[field]))
          .map((field) => `${table}.${field}`),
      ),
  );
  return [...new Set(naming)];
}

test("among a firm's own records none comes to name one of another firm", async () => {
  const { user } = await server.openFirm("Menon LLP", "kavita@menon.example");
  const elsewhere = desk.store.firm(user.tenantId!, { id: user.id, now: desk.clock.now });
  const foreign = new Map<string, string>();
  for (const [table, record] of first) {
    const copy = { ...record, id: randomUUID() } as RecordOf<"clients">;
    const { id } = elsewhere.write(table as "clients", copy);
    for (const own of recordsOf(table as TableName)) foreign.set(own.id, id);
  }
  // The line of an invoice is no record.
  expect((await fieldsNaming(foreign)).filter((field) => field !== "tasks.invoiceLineItemId")).toEqual([]);
});

test("whoever has left is given nothing new", async () => {
  const left = await server.hire(owner, "Employee", "Kiran Rao");
  await asOwner("team.deactivate", { id: left.user.id });
  const staff = recordsOf("staff").filter(({ id }) => id !== left.user.id);
  // What he did and paid while he was here can still be entered, and he can be written to and come back.
  const ofThePast = [
    "attendance.userId",
    "conversations.memberIds",
    "permissionOverrides.userId",
    "taskExpenses.employeeId",
  ];
  expect((await fieldsNaming(new Map(staff.map(({ id }) => [id, left.user.id])))).sort()).toEqual(ofThePast);
});

test("nobody reaches another firm's records", async () => {
  const empty = ofFirm.filter((table) => !first.get(table));
  // Of these the demo firm has no record to try it with.
  expect(empty).toEqual([]);
  const stranger = await server.openFirm("Rao & Co.", "asha@rao.example");
  const { faults, unanswered } = await walk(stranger.call, idsOf(ofFirm));
  expect.soft(faults).toEqual([]);
  // Where the owner gets no answer either, nothing was tried.
  expect(unanswered).toEqual(UNANSWERED);
});

/** Every member knows who works here, and what the firm offers, tells and has settled. */
const EVERYBODYS: readonly TableName[] = [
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

test("who may see only his own finds nothing of others, in no list, record or log", async () => {
  const restricted = { clientAccessRestriction: "assigned", leadsAccessRestriction: "assigned" };
  await asOwner("settings.set", { key: "access_controls", scope: "tenant", value: restricted });
  // Whoever may delete a service takes it from all clients.
  const modules = grantableModules.filter((module) => !["settings", "team", "services"].includes(module));
  const grants = modules.flatMap((module) =>
    permissionActions.map((action) => ({ module, action, scope: "own" as const })),
  );
  await asOwner("roles.create", { name: "Own records", grants });
  const colleague = await server.hire(owner, "Own records", "Zoya Khan");
  const { faults } = await walk(colleague.call, idsOf(ofFirm.filter((table) => !EVERYBODYS.includes(table))));
  expect(faults).toEqual([]);
});

/** Whoever sees a client may add something to him. It is his own then. */
const ADDED_BY_SIGHT = [
  "payments.record",
  "reimbursement.create",
  "secretarial.records.create",
  "tasks.generateFromCompliance",
  "todos.create",
];
function isAddedToClient(operation: string): boolean {
  const table = tableNames.find((name) => operation.endsWith(".create") && name === familyOf(operation));
  return table !== undefined && Object.values(tableOf(table).of).includes("clients");
}

test("where the firm shares its clients and tasks, who may change only his own changes nothing else, and opens no password", async () => {
  await asOwner("settings.set", {
    key: "access_controls",
    scope: "tenant",
    value: { taskAccessRestriction: "all" },
  });
  const colleague = await server.hire(owner, "Own records", "Zara Khan");
  const others = idsOf(ofFirm.filter((table) => ![...EVERYBODYS, "documentSeries"].includes(table)));
  const operations = asked.filter(({ method }) => method === "POST");
  const isViewers = (fault: string) => DONE_BY_VIEWERS.includes(fault.split(" ")[0]);
  const tryAll = async () => {
    const { faults } = await walk(colleague.call, others, { operations });
    expect
      .soft(faults.filter((fault) => !isViewers(fault) && !isAddedToClient(fault)))
      .toEqual(ADDED_BY_SIGHT);
  };
  await tryAll();
  // Nor does anything that he adds with himself in it.
  const himself = new Map(recordsOf("staff").map(({ id }) => [id, colleague.user.id]));
  for (const { id, input } of operations) {
    for (const sent of withOneOther(inputFor(familyOf(id), input), himself)) {
      await colleague
        .call(id as OperationId, sent as never)
        .catch((error) => expect(error).toBeInstanceOf(Refused));
    }
  }
  await tryAll();
});

test("whoever is taken off a client changes nothing there any more, also not what he has added", async () => {
  const { call, user } = await server.hire(owner, "Own records", "Kiran Rao");
  const assignment = { clientId: client.id, userId: user.id, role: "Assignee" } as const;
  const { id } = await asOwner("clientAssignees.add", assignment);
  const before = idsOf(ofFirm);
  const operations = asked.filter(({ method }) => method === "POST");
  const isAdding = (operation: string) => /\.(create|add|upload|record)\w*$/.test(operation);
  for (const { id: operation, input } of operations.filter((each) => isAdding(each.id))) {
    const given = inputFor(familyOf(operation), input) as never;
    await call(operation as OperationId, given).catch((error) => expect(error).toBeInstanceOf(Refused));
  }
  await asOwner("clientAssignees.remove", { id });

  const known = new Map(first);
  const isHis = (record: Kept) => record.clientId === client.id && !before.has(record.id);
  const added = ofFirm.filter((table) => recordsOf(table).some(isHis));
  for (const table of added) first.set(table, recordsOf(table).find(isHis));
  expect(added).toEqual(expect.arrayContaining(["clientAgreements", "clientPasswords", "dsc", "invoices"]));
  const { faults } = await walk(call, idsOf(added), { operations });
  expect(
    faults.filter((fault) => !DONE_BY_VIEWERS.includes(fault.split(" ")[0]) && !isAdding(fault)),
  ).toEqual([]);
  for (const [table, record] of known) first.set(table, record);
});

test("one module's rights open all of that module, also without those to clients and tasks, and nothing else", async () => {
  await asOwner("roles.create", { name: "One module", grants: [] });
  const { call } = await server.hire(owner, "One module", "Neel Rao");
  const others = idsOf(ofFirm.filter((table) => !EVERYBODYS.includes(table)));
  expect((await walk(call, others)).faults).toEqual([]);

  const role = firm.find("roles", { name: "One module" })!;
  for (const module of grantableModules) {
    const grants = permissionActions.map((action) => ({ module, action, scope: "all" as const }));
    firm.write("roles", { ...role, grants });
    const read = asked.filter(
      ({ id, method }) => method === "GET" && areas[id]!.right.startsWith(`${module}:`),
    );
    for (const { id, input } of read) {
      // Each is drawn anew, and says when.
      if (id === "invoices.downloadPdf") continue;
      const given = inputFor(familyOf(id), input) as never;
      const answer = (as: typeof asOwner) =>
        as(id as OperationId, given).catch((refusal: Refused) => refusal.message);
      expect([id, await answer(call)]).toEqual([id, await answer(asOwner)]);
    }
  }
});

test("a client's contact reaches nothing of another client in the portal", async () => {
  const vikram = await server.openPortal("vikram.desai@family.example");
  const [{ id: clientId, businessName: name }] = vikram.identity.clients;
  const { id: conversationId } = await vikram.call("portalChat.getConversation", { clientId });
  const file = { fileName: "a.csv", mimeType: "text/csv", base64Data: "QQ==", kind: "file" } as const;
  const { attachment } = await vikram.call("portalChat.uploadAttachment", {
    clientId,
    conversationId,
    ...file,
  });

  // What is asked for is all this client's.
  const tasks = new Set(firm.list("tasks", { clientId }).map(({ id }) => id));
  const isHis = (record: Kept) =>
    [record.id, record.clientId, record.conversationId].includes(clientId) || tasks.has(`${record.taskId}`);
  const his = ofFirm.map((table) => [table, recordsOf(table).filter(isHis)] as const);
  for (const [table, records] of his) if (records.length > 0) first.set(table, records[0]);
  // The latest one may still be a draft, which he doesn't see himself.
  const isOut = (record: Kept) => isHis(record) && Boolean(record.sentAt);
  first.set("invoices", recordsOf("invoices").find(isOut));
  first.set("sharedFiles", { id: attachment!.id });

  const contact = { firstName: "Zoya", email: "zoya@other.example", hasPortalAccess: true };
  const others = firm
    .list("clients")
    .filter(({ id }) => !vikram.identity.clients.some((own) => own.id === id));
  await asOwner("clientContacts.create", { ...contact, clientId: others[0].id });
  const zoya = await server.openPortal(contact.email);
  const ids = new Set(his.flatMap(([, records]) => records.map(({ id }) => id)));
  const operations = [...operationRegistry.values()].filter(({ id }) => areas[id]?.right === "portal");
  const { faults, unanswered } = await walk(zoya.call, ids, {
    operations,
    asInsider: vikram.call,
    name,
    isPortal: true,
  });
  expect([operations.length, faults, unanswered]).toEqual([24, [], []]);
});
