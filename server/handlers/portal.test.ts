import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { IDEMPOTENCY_KEY_HEADER } from "@/contract/idempotency";

const server = await startTestServer();
const { call, client, user } = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(user, "Employee", "Bina Shah");
const { id: clientId } = await client("Silk House");
const { id: otherId } = await client("Tapti Yarns");
await call("clientAssignees.add", { clientId, userId: bina.user.id, role: "Assignee" });

const createContact = (contactClientId: string, firstName: string) =>
  call("clientContacts.create", {
    clientId: contactClientId,
    firstName,
    email: `${firstName}@clients.example`,
    pan: "ABCDE1234F",
    dateOfBirth: "1980-01-01",
    addressLine1: "7, Lake Road",
    hasPortalAccess: true,
  });
await createContact(clientId, "meera");
await createContact(clientId, "anil");
await createContact(otherId, "vikram");
const meera = await server.openPortal("meera@clients.example");
const anil = await server.openPortal("anil@clients.example");
const vikram = await server.openPortal("vikram@clients.example");

test("the portal shows only invoices that were sent, and no internal fields", async () => {
  const { id: billingOrgId } = await call("billingOrgs.create", {
    legalName: "Rao & Co.",
    currency: "Rupees",
  });
  const createDraft = (documentType: "invoice" | "proforma", description: string) =>
    call("invoices.create", {
      ...{ documentType, clientId, billingOrgId, issueDate: "2027-01-05", dueDate: "2027-01-20" },
      lineItems: [{ description, quantity: 1, price: 4711 }],
    });
  const sent = await createDraft("invoice", "Audit");
  await call("invoices.sendEmail", { id: sent.id, to: ["meera@clients.example"] });
  const hiddenDraft = await createDraft("invoice", "Not yet agreed");
  const proforma = await createDraft("proforma", "Never sent");
  await call("invoices.convertToInvoice", { id: proforma.id });

  const { items } = await meera.call("portalInvoices.list", { clientId });
  expect(items.map(({ id, status }) => [id, status])).toEqual([[sent.id, "sent"]]);
  expect((await meera.call("portalLedger.get", { id: clientId })).items).toHaveLength(1);
  expect((await meera.call("portalInvoices.downloadPdf", { clientId, id: sent.id })).base64Data).toMatch(
    /^JVBER/,
  );
  await expect(meera.call("portalInvoices.downloadPdf", { clientId, id: hiddenDraft.id })).rejects.toThrow(
    "not_found",
  );

  await call("services.create", {
    name: "GSTR-3B",
    category: "GST",
    frequency: "Monthly",
    isRecurring: true,
    fee: 4711.25,
  });
  const outputs = [
    await meera.call("portalServiceEnrollments.list", { clientId }),
    await meera.call("portalContacts.list", { clientId }),
  ];
  for (const secret of ["4711.25", "ABCDE1234F", "1980-01-01", "Lake Road"]) {
    expect(JSON.stringify(outputs)).not.toContain(secret);
  }
  expect(outputs.map((output) => output.items.length)).toEqual([1, 2]);
});

test("the portal shows which services are due this month, with the progress of their tasks", async () => {
  const { items } = await call("services.list", {});
  const serviceId = items.find(({ name }) => name === "GSTR-3B")!.id;
  await call("clientServiceEnrollments.toggle", {
    clientId,
    serviceId,
    enabled: true,
    activeFrom: "2026-04",
  });
  const listDueItems = async () => (await meera.call("portalCompliance.dueThisMonth", { clientId })).items;
  const period = { serviceId, serviceName: "GSTR-3B", periodKey: "2026-12" };
  expect(await listDueItems()).toMatchObject([{ ...period, state: "not_started" }]);
  const { created } = await call("tasks.generateFromCompliance", { clientId });
  await call("tasks.updateStatus", { id: created[0].id, status: "In Progress" });
  expect(await listDueItems()).toMatchObject([{ ...period, state: "in_progress" }]);
  await call("tasks.updateBilling", { id: created[0].id, filingStatus: "Filed" });
  expect(await listDueItems()).toMatchObject([{ ...period, state: "filed" }]);

  // A single quarter can have a later target date than the others.
  const serviceFields = { category: "TDS/TCS", frequency: "Quarterly", targetDueDay: 31 } as const;
  const { id: tdsId } = await call("services.create", { name: "TDS return", ...serviceFields });
  const overrides = [{ periodKey: "2026-Q2", targetDueDay: 100 }];
  await call("services.saveSchedule", { serviceId: tdsId, overrides });
  const enrollment = { clientId, serviceId: tdsId, enabled: true, activeFrom: "2027-01" };
  await call("clientServiceEnrollments.toggle", enrollment);
  const quarters = [
    { periodKey: "2026-Q2", targetDate: "2027-01-08" },
    { periodKey: "2026-Q3", targetDate: "2027-01-31" },
  ];
  expect((await listDueItems()).filter(({ serviceId }) => serviceId === tdsId)).toMatchObject(quarters);
  expect((await call("tasks.generateFromCompliance", { clientId })).created).toMatchObject(quarters);
});

test("the task's members are notified of a requested document, which is stored only once if the app sends it twice", async () => {
  const task = { clientId, name: "Audit", startDate: "2027-01-05", assigneeIds: [bina.user.id] };
  const { id: taskId } = await call("tasks.create", task);
  const { items } = await call("taskDocumentRequests.create", { taskId, items: [{ name: "Trial balance" }] });
  const connection = await server.connectWindow(bina.accessToken);
  const input = { clientId, id: items[0].id, fileName: "tb.csv", mimeType: "text/csv", base64Data: "QQ==" };
  const submitFile = async () => {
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
  expect(await submitFile()).toMatchObject({ ok: true, data: { received: true, taskName: "Audit" } });
  expect(await submitFile()).toMatchObject({ ok: true, wasDone: true });
  expect((await meera.call("portalDocuments.list", { clientId })).items).toHaveLength(1);
  await expect
    .poll(() => connection.receivedEvents("notify").map(({ notification }) => notification))
    .toEqual([
      {
        kind: "portal.upload",
        title: "Silk House sent a document",
        body: "meera uploaded Trial balance for Audit",
        target: { kind: "task", taskId, title: "Audit" },
      },
    ]);
  const listChangedResources = () =>
    connection.receivedEvents("data.changed").map(({ resource }) => resource);
  await expect
    .poll(listChangedResources)
    .toEqual(expect.arrayContaining(["portal/documents", "portal/task-document-requests"]));
  connection.close();
});

test("a contact can request a service in the chat, and the firm can create one task from it", async () => {
  const connection = await server.connectWindow(bina.accessToken);
  const { id: conversationId } = await meera.call("portalChat.getConversation", { clientId });
  const { items: services } = await call("services.list", {});
  const serviceRequest = await meera.call("portalChat.sendMessage", {
    ...{ clientId, conversationId, requestedServiceId: services[0].id, body: "From April on" },
  });
  expect(serviceRequest).toMatchObject({
    senderType: "contact",
    serviceRequest: { serviceName: "GSTR-3B" },
    task: null,
  });
  await expect
    .poll(() => connection.receivedEvents("message.new").map(({ message }) => message.id))
    .toEqual([serviceRequest.id]);

  const answer = await bina.call("chat.sendMessage", { conversationId, body: "Gladly." });
  expect(answer.status).toBe("sent");
  const listTexts = async (contact: typeof meera) =>
    (await contact.call("portalChat.listMessages", { clientId, conversationId })).items.map(
      ({ body }) => body,
    );
  expect(await listTexts(meera)).toEqual(["From April on", "Gladly."]);
  expect(await listTexts(anil)).toEqual(["From April on", "Gladly."]);
  await expect(listTexts(vikram)).rejects.toThrow("not_found");
  const otherClientsConversation = { clientId: otherId, conversationId };
  await expect(vikram.call("portalChat.listMessages", otherClientsConversation)).rejects.toThrow("not_found");

  const taskInput = { messageId: serviceRequest.id, startDate: "2027-01-05" };
  await expect(
    bina.call("chat.createTaskFromServiceRequest", { ...taskInput, startDate: "soon" }),
  ).rejects.toThrow("soon");
  const task = await bina.call("chat.createTaskFromServiceRequest", taskInput);
  expect(task).toMatchObject({ name: "GSTR-3B", clientId, assigneeIds: [bina.user.id], reviewerIds: [] });
  await expect(call("chat.createTaskFromServiceRequest", taskInput)).rejects.toThrow(
    "A task was already created for this request: GSTR-3B.",
  );
  await expect
    .poll(() => connection.receivedEvents("message.updated").map(({ message }) => message.task?.id))
    .toEqual([task.id]);

  await call("tasks.delete", { id: task.id });
  const { items } = await call("chat.listMessages", { conversationId, limit: 50 });
  expect(items[0]).toMatchObject({ id: serviceRequest.id, task: null });
  expect(await call("chat.createTaskFromServiceRequest", taskInput)).toMatchObject({ name: "GSTR-3B" });
  connection.close();
});

test("contacts can write only to staff members who work for their client", async () => {
  const openDirectConversation = (userId: string) =>
    meera.call("portalChat.getOrCreateDirect", { clientId, userId });
  const chetan = await server.hire(user, "Employee", "Chetan Das");
  await expect(openDirectConversation(chetan.user.id)).rejects.toThrow("doesn't work for you");
  const { id: assignmentId } = await call("clientAssignees.add", {
    ...{ clientId, userId: chetan.user.id, role: "Auditor" },
  });
  const { id: conversationId, title } = await openDirectConversation(chetan.user.id);
  expect(title).toBe("Chetan Das");
  const sendMessage = () =>
    meera.call("portalChat.sendMessage", { clientId, conversationId, body: "In confidence" });
  await sendMessage();
  const { items } = await chetan.call("chat.listConversations", {});
  expect(items[0]).toMatchObject({ title: "meera (Silk House)", clientId, unreadCount: 1 });
  await expect(anil.call("portalChat.listMessages", { clientId, conversationId })).rejects.toThrow(
    "not_found",
  );
  await call("clientAssignees.remove", { id: assignmentId });
  await expect(sendMessage()).rejects.toThrow("doesn't work for you any more");

  const sendAnswer = () => chetan.call("chat.sendMessage", { conversationId, body: "Gladly." });
  await sendAnswer();
  const { items: contacts } = await call("clientContacts.list", { clientId });
  const { id } = contacts.find(({ firstName }) => firstName === "meera")!;
  await call("clientContacts.update", { id, hasPortalAccess: false });
  await expect(sendAnswer()).rejects.toThrow("meera can't read this any more");
  await call("clientContacts.delete", { id });
  const [{ title: formerTitle }] = (await chetan.call("chat.listConversations", {})).items;
  expect(formerTitle).toBe("meera (formerly Silk House)");
});

test("contacts keep their conversations if their access comes from another record with the same address", async () => {
  const contactFields = { firstName: "Tara", email: "tara@clients.example" };
  const { id } = await call("clientContacts.create", { ...contactFields, clientId, hasPortalAccess: false });
  const { id: groupId } = await call("clientGroups.create", { name: "Silk family", clientIds: [clientId] });
  await call("clientGroups.createPortalContact", { ...contactFields, groupId });
  const tara = await server.openPortal(contactFields.email);
  const { id: conversationId } = await tara.call("portalChat.getOrCreateDirect", {
    clientId,
    userId: bina.user.id,
  });
  const sendMessage = () =>
    tara.call("portalChat.sendMessage", { clientId, conversationId, body: "In confidence" });
  const { senderId } = await sendMessage();
  for (const hasPortalAccess of [true, false]) {
    await call("clientContacts.update", { id, hasPortalAccess });
    expect(await sendMessage()).toMatchObject({ senderId });
  }
});

test("contacts can read only messages since they got access, and the staff can read all", async () => {
  const { id: conversationId } = await call("clients.create", {
    ...{ businessName: "Narmada Mills", legalName: "Narmada Mills", businessEntity: "Trust" },
  });
  const clientFilter = { clientId: conversationId };
  const conversationIds = { ...clientFilter, conversationId };
  const sendMessage = (body: string) => call("chat.sendMessage", { conversationId, body });
  const file = { fileName: "a.csv", mimeType: "text/csv", base64Data: "QQ==", kind: "file" } as const;
  const hiddenMessage = await call("chat.uploadAttachment", { conversationId, ...file });
  const contactFields = {
    ...clientFilter,
    firstName: "Kavya",
    lastName: "Iyer",
    email: "kavya@clients.example",
  };
  const contact = await call("clientContacts.create", { ...contactFields, hasPortalAccess: true });
  let kavya = await server.openPortal(contactFields.email);
  const listTexts = async (limit = 50) => {
    const { items, hasMore } = await kavya.call("portalChat.listMessages", { ...conversationIds, limit });
    return [items.map(({ body }) => body), hasMore];
  };
  expect(await listTexts()).toEqual([[], false]);
  expect(await kavya.call("portalChat.getConversation", clientFilter)).toMatchObject({
    lastMessage: null,
    unreadCount: 0,
  });
  for (const readHidden of [
    () => kavya.call("portalChat.getAttachment", { ...clientFilter, id: hiddenMessage.attachment!.id }),
    () =>
      kavya.call("portalChat.sendMessage", {
        ...conversationIds,
        body: "?",
        replyToMessageId: hiddenMessage.id,
      }),
    () => kavya.call("portalChat.markRead", { ...conversationIds, messageId: hiddenMessage.id }),
    () => kavya.call("portalChat.listMessages", { ...conversationIds, before: hiddenMessage.id }),
  ]) {
    await expect(readHidden()).rejects.toThrow("not_found");
  }
  await sendMessage("Welcome");
  await sendMessage("The audit begins");
  expect(await listTexts()).toEqual([["Welcome", "The audit begins"], false]);
  expect(await listTexts(1)).toEqual([["The audit begins"], true]);

  await call("clientContacts.update", { id: contact.id, hasPortalAccess: false });
  await sendMessage("He is gone");
  await call("clientContacts.update", { id: contact.id, hasPortalAccess: true });
  kavya = await server.openPortal(contactFields.email);
  await sendMessage("He is back");
  expect(await listTexts()).toEqual([["He is back"], false]);

  // A second record with the same address doesn't change which messages she can read.
  const { id: groupId } = await call("clientGroups.create", { name: "Iyer", clientIds: [conversationId] });
  await call("clientGroups.createPortalContact", {
    ...{ firstName: "Kavya", email: contactFields.email },
    groupId,
  });
  await call("clientContacts.delete", { id: contact.id });
  expect(await listTexts()).toEqual([["He is back"], false]);
  expect((await call("chat.listMessages", { conversationId })).items).toHaveLength(5);
});

test("if a contact's record is given to another person, they can't read earlier messages, whose sender keeps their name", async () => {
  const { id: ownId } = await call("clients.create", {
    ...{ businessName: "Godavari Foods", legalName: "Godavari Foods", businessEntity: "Trust" },
  });
  const clientFilter = { clientId: ownId };
  const first = { firstName: "Mira", lastName: "Sen", email: "mira@clients.example" };
  const { id } = await call("clientContacts.create", { ...clientFilter, ...first, hasPortalAccess: true });
  const openPortal = async (email: string) => (await server.openPortal(email)).call;
  const sendDirectMessage = async (contact: typeof call, body: string) => {
    const { id: conversationId } = await contact("portalChat.getOrCreateDirect", {
      ...clientFilter,
      userId: user.id,
    });
    await contact("portalChat.sendMessage", { ...clientFilter, conversationId, body });
    return conversationId;
  };
  const group = { ...clientFilter, conversationId: ownId };
  const listTexts = async (contact: typeof call) =>
    (await contact("portalChat.listMessages", group)).items.map(({ body }) => body);
  const mira = await openPortal(first.email);
  await mira("portalChat.sendMessage", { ...group, body: "Our sales" });
  const conversationId = await sendDirectMessage(mira, "In confidence");

  // A new last name or a new address is still the same person.
  await call("clientContacts.update", { id, lastName: "Rao" });
  expect(await sendDirectMessage(mira, "Still me")).toBe(conversationId);
  await call("clientContacts.update", { id, lastName: "Sen", email: "mira.sen@clients.example" });
  const movedContact = await openPortal("mira.sen@clients.example");
  expect(await sendDirectMessage(movedContact, "Still me")).toBe(conversationId);
  expect(await listTexts(movedContact)).toEqual(["Our sales"]);

  // Both name and address now differ from the start of the conversation, so the record belongs to another person.
  await call("clientContacts.update", { id, firstName: "Tarun", lastName: "Bose" });
  const tarun = await openPortal("mira.sen@clients.example");
  expect(await listTexts(tarun)).toEqual([]);
  expect((await tarun("portalChat.listConversations", clientFilter)).items).toHaveLength(1);
  expect(await sendDirectMessage(tarun, "Hello")).not.toBe(conversationId);

  const { items } = await call("chat.listConversations", {});
  expect(items.find((conversation) => conversation.id === conversationId)?.title).toBe(
    "Mira Sen (formerly Godavari Foods)",
  );
  for (const id of [conversationId, ownId]) {
    const [message] = (await call("chat.listMessages", { conversationId: id })).items;
    expect(message.senderDisplayName).toBe("Mira Sen");
  }
  await expect(call("chat.sendMessage", { conversationId, body: "?" })).rejects.toThrow(
    "Mira Sen can't read this any more",
  );
});
