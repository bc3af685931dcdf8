import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { IDEMPOTENCY_KEY_HEADER } from "@/contract/idempotency";

const server = await startTestServer();
const { call, client, user } = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(user, "Employee", "Bina Shah");
const { id: clientId } = await client("Silk House");
const { id: otherId } = await client("Tapti Yarns");
await call("clientAssignees.add", { clientId, userId: bina.user.id, role: "Assignee" });

const contactOf = (of: string, firstName: string) =>
  call("clientContacts.create", {
    clientId: of,
    firstName,
    email: `${firstName}@clients.example`,
    pan: "ABCDE1234F",
    dateOfBirth: "1980-01-01",
    addressLine1: "7, Lake Road",
    hasPortalAccess: true,
  });
await contactOf(clientId, "meera");
await contactOf(clientId, "anil");
await contactOf(otherId, "vikram");
const meera = await server.openPortal("meera@clients.example");
const anil = await server.openPortal("anil@clients.example");
const vikram = await server.openPortal("vikram@clients.example");

test("a client sees what he was sent, and nothing of what the firm keeps to itself", async () => {
  const { id: billingOrgId } = await call("billingOrgs.create", {
    legalName: "Rao & Co.",
    currency: "Rupees",
  });
  const draft = (documentType: "invoice" | "proforma", description: string) =>
    call("invoices.create", {
      ...{ documentType, clientId, billingOrgId, issueDate: "2027-01-05", dueDate: "2027-01-20" },
      lineItems: [{ description, quantity: 1, price: 4711 }],
    });
  const sent = await draft("invoice", "Audit");
  await call("invoices.sendEmail", { id: sent.id, to: ["meera@clients.example"] });
  const hidden = await draft("invoice", "Not yet agreed");
  const proforma = await draft("proforma", "Never sent");
  await call("invoices.convertToInvoice", { id: proforma.id });

  const { items } = await meera.call("portalInvoices.list", { clientId });
  expect(items.map(({ id, status }) => [id, status])).toEqual([[sent.id, "sent"]]);
  expect((await meera.call("portalLedger.get", { id: clientId })).items).toHaveLength(1);
  expect((await meera.call("portalInvoices.downloadPdf", { clientId, id: sent.id })).base64Data).toMatch(
    /^JVBER/,
  );
  await expect(meera.call("portalInvoices.downloadPdf", { clientId, id: hidden.id })).rejects.toThrow(
    "not_found",
  );

  await call("services.create", {
    name: "GSTR-3B",
    category: "GST",
    frequency: "Monthly",
    isRecurring: true,
    fee: 4711.25,
  });
  const answers = [
    await meera.call("portalServiceEnrollments.list", { clientId }),
    await meera.call("portalContacts.list", { clientId }),
  ];
  for (const secret of ["4711.25", "ABCDE1234F", "1980-01-01", "Lake Road"]) {
    expect(JSON.stringify(answers)).not.toContain(secret);
  }
  expect(answers.map((answer) => answer.items.length)).toEqual([1, 2]);
});

test("what is due this month shows how far it has come", async () => {
  const { items } = await call("services.list", {});
  const serviceId = items.find(({ name }) => name === "GSTR-3B")!.id;
  await call("clientServiceEnrollments.toggle", {
    clientId,
    serviceId,
    enabled: true,
    activeFrom: "2026-04",
  });
  const due = async () => (await meera.call("portalCompliance.dueThisMonth", { clientId })).items;
  const period = { serviceId, serviceName: "GSTR-3B", periodKey: "2026-12" };
  expect(await due()).toMatchObject([{ ...period, state: "not_started" }]);
  const { created } = await call("tasks.generateFromCompliance", { clientId });
  await call("tasks.updateStatus", { id: created[0].id, status: "In Progress" });
  expect(await due()).toMatchObject([{ ...period, state: "in_progress" }]);
  await call("tasks.updateBilling", { id: created[0].id, filingStatus: "Filed" });
  expect(await due()).toMatchObject([{ ...period, state: "filed" }]);

  // One quarter's return may have more time than the others.
  const terms = { category: "TDS/TCS", frequency: "Quarterly", targetDueDay: 31 } as const;
  const { id: tdsId } = await call("services.create", { name: "TDS return", ...terms });
  const overrides = [{ periodKey: "2026-Q2", targetDueDay: 100 }];
  await call("services.saveSchedule", { serviceId: tdsId, overrides });
  const taken = { clientId, serviceId: tdsId, enabled: true, activeFrom: "2027-01" };
  await call("clientServiceEnrollments.toggle", taken);
  const quarters = [
    { periodKey: "2026-Q2", targetDate: "2027-01-08" },
    { periodKey: "2026-Q3", targetDate: "2027-01-31" },
  ];
  expect((await due()).filter(({ serviceId }) => serviceId === tdsId)).toMatchObject(quarters);
  expect((await call("tasks.generateFromCompliance", { clientId })).created).toMatchObject(quarters);
});

test("a file that answers a request is told to the task's people, and kept once however often it is sent", async () => {
  const task = { clientId, name: "Audit", startDate: "2027-01-05", assigneeIds: [bina.user.id] };
  const { id: taskId } = await call("tasks.create", task);
  const { items } = await call("taskDocumentRequests.create", { taskId, items: [{ name: "Trial balance" }] });
  const window = await server.connectWindow(bina.accessToken);
  const input = { clientId, id: items[0].id, fileName: "tb.csv", mimeType: "text/csv", base64Data: "QQ==" };
  const send = async () => {
    const response = await fetch(`${server.address}/v1/portal/task-document-requests/submit`, {
      method: "POST",
      headers: {
        "content-type": "application/json",
        authorization: `Bearer ${meera.accessToken}`,
        [IDEMPOTENCY_KEY_HEADER]: "one",
      },
      body: JSON.stringify(input),
    });
    return response.json();
  };
  expect(await send()).toMatchObject({ ok: true, data: { received: true, taskName: "Audit" } });
  expect(await send()).toMatchObject({ ok: true, wasDone: true });
  expect((await meera.call("portalDocuments.list", { clientId })).items).toHaveLength(1);
  await expect
    .poll(() => window.receivedEvents("notify").map(({ notification }) => notification))
    .toEqual([
      {
        kind: "portal.upload",
        title: "Silk House sent a document",
        body: "meera handed in Trial balance for Audit",
        target: { kind: "task", taskId, title: "Audit" },
      },
    ]);
  const changes = () => window.receivedEvents("data.changed").map(({ resource }) => resource);
  await expect
    .poll(changes)
    .toEqual(expect.arrayContaining(["portal/documents", "portal/task-document-requests"]));
  window.close();
});

test("a contact talks with his firm, which makes one task of what he asks for", async () => {
  const window = await server.connectWindow(bina.accessToken);
  const { id: conversationId } = await meera.call("portalChat.getConversation", { clientId });
  const { items: services } = await call("services.list", {});
  const request = await meera.call("portalChat.sendMessage", {
    ...{ clientId, conversationId, requestedServiceId: services[0].id, body: "From April on" },
  });
  expect(request).toMatchObject({
    senderType: "contact",
    serviceRequest: { serviceName: "GSTR-3B" },
    task: null,
  });
  await expect
    .poll(() => window.receivedEvents("message.new").map(({ message }) => message.id))
    .toEqual([request.id]);

  const answer = await bina.call("chat.sendMessage", { conversationId, body: "Gladly." });
  expect(answer.status).toBe("sent");
  const read = async (contact: typeof meera) =>
    (await contact.call("portalChat.listMessages", { clientId, conversationId })).items.map(
      ({ body }) => body,
    );
  expect(await read(meera)).toEqual(["From April on", "Gladly."]);
  expect(await read(anil)).toEqual(["From April on", "Gladly."]);
  await expect(read(vikram)).rejects.toThrow("not_found");
  const foreign = { clientId: otherId, conversationId };
  await expect(vikram.call("portalChat.listMessages", foreign)).rejects.toThrow("not_found");

  const make = { messageId: request.id, startDate: "2027-01-05" };
  await expect(
    bina.call("chat.createTaskFromServiceRequest", { ...make, startDate: "soon" }),
  ).rejects.toThrow("soon");
  const task = await bina.call("chat.createTaskFromServiceRequest", make);
  expect(task).toMatchObject({ name: "GSTR-3B", clientId, assigneeIds: [bina.user.id], reviewerIds: [] });
  await expect(call("chat.createTaskFromServiceRequest", make)).rejects.toThrow(
    "already has its task: GSTR-3B.",
  );
  await expect
    .poll(() => window.receivedEvents("message.updated").map(({ message }) => message.task?.id))
    .toEqual([task.id]);

  await call("tasks.delete", { id: task.id });
  const { items } = await call("chat.listMessages", { conversationId, limit: 50 });
  expect(items[0]).toMatchObject({ id: request.id, task: null });
  expect(await call("chat.createTaskFromServiceRequest", make)).toMatchObject({ name: "GSTR-3B" });
  window.close();
});

test("a contact writes alone to those who work for him, about this client, as long as they do", async () => {
  const write = (userId: string) => meera.call("portalChat.getOrCreateDirect", { clientId, userId });
  const chetan = await server.hire(user, "Employee", "Chetan Das");
  await expect(write(chetan.user.id)).rejects.toThrow("doesn't work for you");
  const { id: assignmentId } = await call("clientAssignees.add", {
    ...{ clientId, userId: chetan.user.id, role: "Auditor" },
  });
  const { id: conversationId, title } = await write(chetan.user.id);
  expect(title).toBe("Chetan Das");
  const say = () => meera.call("portalChat.sendMessage", { clientId, conversationId, body: "In confidence" });
  await say();
  const { items } = await chetan.call("chat.listConversations", {});
  expect(items[0]).toMatchObject({ title: "meera (Silk House)", clientId, unreadCount: 1 });
  await expect(anil.call("portalChat.listMessages", { clientId, conversationId })).rejects.toThrow(
    "not_found",
  );
  await call("clientAssignees.remove", { id: assignmentId });
  await expect(say()).rejects.toThrow("doesn't work for you any more");

  const answer = () => chetan.call("chat.sendMessage", { conversationId, body: "Gladly." });
  await answer();
  const { items: contacts } = await call("clientContacts.list", { clientId });
  const { id } = contacts.find(({ firstName }) => firstName === "meera")!;
  await call("clientContacts.update", { id, hasPortalAccess: false });
  await expect(answer()).rejects.toThrow("meera can't read this any more");
  await call("clientContacts.delete", { id });
  const [{ title: last }] = (await chetan.call("chat.listConversations", {})).items;
  expect(last).toBe("meera (formerly Silk House)");
});

test("a contact keeps his conversations when another of his records lets him in, or no longer does", async () => {
  const known = { firstName: "Tara", email: "tara@clients.example" };
  const { id } = await call("clientContacts.create", { ...known, clientId, hasPortalAccess: false });
  const { id: groupId } = await call("clientGroups.create", { name: "Silk family", clientIds: [clientId] });
  await call("clientGroups.createPortalContact", { ...known, groupId });
  const tara = await server.openPortal(known.email);
  const { id: conversationId } = await tara.call("portalChat.getOrCreateDirect", {
    clientId,
    userId: bina.user.id,
  });
  const say = () => tara.call("portalChat.sendMessage", { clientId, conversationId, body: "In confidence" });
  const { senderId } = await say();
  for (const hasPortalAccess of [true, false]) {
    await call("clientContacts.update", { id, hasPortalAccess });
    expect(await say()).toMatchObject({ senderId });
  }
});

test("a contact reads what was written since he was let in, files and replies included; the staff read all", async () => {
  const { id: conversationId } = await call("clients.create", {
    ...{ businessName: "Narmada Mills", legalName: "Narmada Mills", businessEntity: "Trust" },
  });
  const own = { clientId: conversationId };
  const place = { ...own, conversationId };
  const say = (body: string) => call("chat.sendMessage", { conversationId, body });
  const file = { fileName: "a.csv", mimeType: "text/csv", base64Data: "QQ==", kind: "file" } as const;
  const secret = await call("chat.uploadAttachment", { conversationId, ...file });
  const known = { ...own, firstName: "Kavya", lastName: "Iyer", email: "kavya@clients.example" };
  const contact = await call("clientContacts.create", { ...known, hasPortalAccess: true });
  let kavya = await server.openPortal(known.email);
  const read = async (limit = 50) => {
    const { items, hasMore } = await kavya.call("portalChat.listMessages", { ...place, limit });
    return [items.map(({ body }) => body), hasMore];
  };
  expect(await read()).toEqual([[], false]);
  expect(await kavya.call("portalChat.getConversation", own)).toMatchObject({
    lastMessage: null,
    unreadCount: 0,
  });
  for (const ask of [
    () => kavya.call("portalChat.getAttachment", { ...own, id: secret.attachment!.id }),
    () => kavya.call("portalChat.sendMessage", { ...place, body: "?", replyToMessageId: secret.id }),
    () => kavya.call("portalChat.markRead", { ...place, messageId: secret.id }),
    () => kavya.call("portalChat.listMessages", { ...place, before: secret.id }),
  ]) {
    await expect(ask()).rejects.toThrow("not_found");
  }
  await say("Welcome");
  await say("The audit begins");
  expect(await read()).toEqual([["Welcome", "The audit begins"], false]);
  expect(await read(1)).toEqual([["The audit begins"], true]);

  await call("clientContacts.update", { id: contact.id, hasPortalAccess: false });
  await say("He is gone");
  await call("clientContacts.update", { id: contact.id, hasPortalAccess: true });
  kavya = await server.openPortal(known.email);
  await say("He is back");
  expect(await read()).toEqual([["He is back"], false]);

  // By another record of hers, whichever comes or goes, she reads on where she was.
  const { id: groupId } = await call("clientGroups.create", { name: "Iyer", clientIds: [conversationId] });
  await call("clientGroups.createPortalContact", { ...{ firstName: "Kavya", email: known.email }, groupId });
  await call("clientContacts.delete", { id: contact.id });
  expect(await read()).toEqual([["He is back"], false]);
  expect((await call("chat.listMessages", { conversationId })).items).toHaveLength(5);
});

test("whoever gets a contact's record begins anew, and what his predecessor wrote keeps his name", async () => {
  const { id: ownId } = await call("clients.create", {
    ...{ businessName: "Godavari Foods", legalName: "Godavari Foods", businessEntity: "Trust" },
  });
  const own = { clientId: ownId };
  const first = { firstName: "Mira", lastName: "Sen", email: "mira@clients.example" };
  const { id } = await call("clientContacts.create", { ...own, ...first, hasPortalAccess: true });
  const open = async (email: string) => (await server.openPortal(email)).call;
  const write = async (contact: typeof call, body: string) => {
    const { id: conversationId } = await contact("portalChat.getOrCreateDirect", { ...own, userId: user.id });
    await contact("portalChat.sendMessage", { ...own, conversationId, body });
    return conversationId;
  };
  const group = { ...own, conversationId: ownId };
  const bodies = async (contact: typeof call) =>
    (await contact("portalChat.listMessages", group)).items.map(({ body }) => body);
  const mira = await open(first.email);
  await mira("portalChat.sendMessage", { ...group, body: "Our sales" });
  const conversationId = await write(mira, "In confidence");

  // She marries.
  await call("clientContacts.update", { id, lastName: "Rao" });
  expect(await write(mira, "Still me")).toBe(conversationId);
  await call("clientContacts.update", { id, lastName: "Sen", email: "mira.sen@clients.example" });
  const moved = await open("mira.sen@clients.example");
  expect(await write(moved, "Still me")).toBe(conversationId);
  expect(await bodies(moved)).toEqual(["Our sales"]);

  // Her successor's name follows his address.
  await call("clientContacts.update", { id, firstName: "Tarun", lastName: "Bose" });
  const tarun = await open("mira.sen@clients.example");
  expect(await bodies(tarun)).toEqual([]);
  expect((await tarun("portalChat.listConversations", own)).items).toHaveLength(1);
  expect(await write(tarun, "Hello")).not.toBe(conversationId);

  const { items } = await call("chat.listConversations", {});
  expect(items.find((conversation) => conversation.id === conversationId)?.title).toBe(
    "Mira Sen (formerly Godavari Foods)",
  );
  for (const place of [conversationId, ownId]) {
    const [message] = (await call("chat.listMessages", { conversationId: place })).items;
    expect(message.senderDisplayName).toBe("Mira Sen");
  }
  await expect(call("chat.sendMessage", { conversationId, body: "?" })).rejects.toThrow(
    "Mira Sen can't read this any more",
  );
});
