import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const { call } = asha;

const createLead = (contactPersonName: string, fields: Partial<Input<"leads.create">> = {}, callAs = call) =>
  callAs("leads.create", { contactPersonName, ...fields });
const listNames = async (query: Input<"leads.list"> = {}, callAs = call) =>
  (await callAs("leads.list", query)).items.map((lead) => lead.contactPersonName);
const clientFields = { businessName: "Silk House", legalName: "Silk House", businessEntity: "Trust" };
const listHistory = async (entityId: string) =>
  (await call("auditLog.list", { entityType: "lead", entityId })).items;

test("a new lead is open and at the first stage, and the reason for a loss is cleared when the lead is open again", async () => {
  const { id, ...lead } = await createLead("Meera Pillai", { dealValue: "250000", businessName: "" });
  expect(lead).toMatchObject({ stage: "New Lead", status: "Open", active: true, dealValue: 250000 });
  expect(lead).not.toHaveProperty("businessName");
  expect(lead.leadScore).toEqual({ sourceQuality: 0, responseTime: 0, businessSize: 0, engagement: 0 });

  await call("leads.update", { id, status: "Lost", lostReason: "Fee too high" });
  expect(await call("leads.update", { id, email: "meera@silk.example" })).toHaveProperty("lostReason");
  expect(await call("leads.update", { id, status: "Open" })).not.toHaveProperty("lostReason");
  const scored = await call("leads.updateScore", { id, engagement: 51 });
  expect(scored.leadScore).toMatchObject({ sourceQuality: 0, engagement: 51 });

  const content = "Asks for a fee by quarter.\nCall on Monday.";
  const logged = await call("leads.logActivity", { id, kind: "call", content });
  const [latest, score] = await listHistory(id);
  expect(latest).toMatchObject({ id: logged.id, action: "lead.call", metadata: { content } });
  expect(score.action).toBe("lead.scoreUpdated");
});

test("a lead can be converted only once, and a failed conversion changes nothing", async () => {
  const { id } = await createLead("Anoop Varghese");
  await call("leads.update", { id, status: "Lost", lostReason: "No response" });
  const { clientCode } = await asha.client("Old Client");
  await expect(call("leads.convertToClient", { id, ...clientFields, clientCode })).rejects.toThrow(
    "conflict",
  );
  expect(await call("leads.get", { id })).toMatchObject({ status: "Lost" });

  const lead = await call("leads.convertToClient", { id, ...clientFields, clientCode: " " });
  expect(lead).toMatchObject({ stage: "Converted", status: "Open" });
  expect(lead).not.toHaveProperty("lostReason");
  const clientId = lead.convertedClientId!;
  expect(await call("clients.get", { id: clientId })).toMatchObject({
    clientCode: "CL-0002",
    ...clientFields,
  });
  await expect(call("leads.convertToClient", { id, ...clientFields })).rejects.toThrow("conflict");
  expect((await call("clients.list", { q: "Silk" })).items).toHaveLength(1);

  await call("clients.delete", { id: clientId });
  expect(await call("leads.convertToClient", { id, ...clientFields })).toHaveProperty("convertedClientId");
});

test("a converted lead's client gets its contact person, and its assignee if they haven't left the firm", async () => {
  const bina = await server.hire(asha.user, "Manager", "Bina Shah");
  const person = { mobile: "098765 43210", email: "anoop@silk.example", assignedTo: bina.user.id };
  const createSampleLead = () => createLead("Anoop Varghese", { ...person, city: "Kochi" });
  const [first, second] = [await createSampleLead(), await createSampleLead()];
  expect(first.mobile).toBe("+919876543210");
  const convertAndGetClient = async ({ id }: typeof first) => {
    const { convertedClientId } = await call("leads.convertToClient", { id, ...clientFields });
    const { items } = await call("clientAssignees.list", { clientId: convertedClientId! });
    return [await call("clients.get", { id: convertedClientId! }), items.map(({ firstName }) => firstName)];
  };
  const client = { contactName: "Anoop Varghese", email: "anoop@silk.example", mobile: "+919876543210" };
  expect(await convertAndGetClient(first)).toMatchObject([{ ...client, assignedTo: bina.user.id }, ["Bina"]]);

  await call("team.deactivate", { id: bina.user.id });
  const [later, assignees] = await convertAndGetClient(second);
  expect(later).toMatchObject(client);
  // The conversion form contains the city, so a missing one was cleared there.
  expect(later).not.toHaveProperty("city");
  expect(later).not.toHaveProperty("assignedTo");
  expect(assignees).toEqual([]);
});

test("with restricted access, users see their own leads, and those who manage the stages see all leads", async () => {
  const grant = (action: string) => ({ module: "leads", action, scope: "own" as const });
  const own = ["view", "create", "edit"].map(grant);
  await call("roles.create", { name: "Sales", grants: own });
  const settings = { module: "settings", action: "manage", scope: "all" as const };
  await call("roles.create", { name: "Office", grants: [settings] });
  const [bina, chetan] = [
    await server.hire(asha.user, "Sales", "Bina Shah"),
    await server.hire(asha.user, "Office", "Chetan Das"),
  ];
  const value = { leadsAccessRestriction: "assigned" };
  await call("settings.set", { key: "access_controls", scope: "tenant", value });

  const { id } = await createLead("Nobody's");
  const ownLead = await createLead("Hers", {}, bina.call);
  expect(ownLead.assignedTo).toBe(bina.user.id);
  await bina.call("leads.update", { id: ownLead.id, stage: "Negotiation" });
  expect(await listNames({}, bina.call)).toEqual(["Hers"]);
  await expect(bina.call("leads.logActivity", { id, kind: "note", content: "Hm" })).rejects.toThrow(
    "not_found",
  );
  await expect(bina.call("leads.convertToClient", { id: ownLead.id, ...clientFields })).rejects.toThrow(
    "forbidden",
  );

  expect(await listNames({ stage: "Negotiation" }, chetan.call)).toEqual(["Hers"]);
  const reassignment = { field: "stage", from: "Negotiation", to: "Proposal Sent" } as const;
  expect(await chetan.call("leads.reassignField", reassignment)).toEqual({ reassignedCount: 1 });
  expect(await listNames({ stage: "Proposal Sent", q: "her" })).toEqual(["Hers"]);
});

test("a firm without lead stages and statuses gets the default ones when the server starts", async () => {
  const listLabels = async (key: string) => {
    const options = (await call("settings.list", {}))[key] as { label: string }[] | undefined;
    return options?.map(({ label }) => label).join(", ");
  };
  const firm = server.context.store.firm(asha.user.tenantId!, { id: null, now: server.context.clock.now });
  for (const { id } of firm.list("settings", { key: "lead_pipeline_stages" }))
    firm.deletePermanently("settings", id);
  expect(await listLabels("lead_pipeline_stages")).toBeUndefined();
  await server.restart(() => expect(listNames()).rejects.toThrow("fetch failed"));
  expect(await listLabels("lead_pipeline_stages")).toBe("New Lead, Proposal Sent, Negotiation, Converted");
  expect(await listLabels("lead_statuses")).toBe("Open, Lost");
});
