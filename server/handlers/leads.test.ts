import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const { call } = asha;

const add = (contactPersonName: string, fields: Partial<Input<"leads.create">> = {}, by = call) =>
  by("leads.create", { contactPersonName, ...fields });
const names = async (query: Input<"leads.list"> = {}, by = call) =>
  (await by("leads.list", query)).items.map((lead) => lead.contactPersonName);
const business = { businessName: "Silk House", legalName: "Silk House", businessEntity: "Trust" };
const history = async (entityId: string) =>
  (await call("auditLog.list", { entityType: "lead", entityId })).items;

test("a lead starts open at the first stage, and a reason for its loss goes with the loss", async () => {
  const { id, ...lead } = await add("Meera Pillai", { dealValue: "250000", businessName: "" });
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
  const [latest, score] = await history(id);
  expect(latest).toMatchObject({ id: logged.id, action: "lead.call", metadata: { content } });
  expect(score.action).toBe("lead.scoreUpdated");
});

test("a lead becomes a client once, whole or not at all", async () => {
  const { id } = await add("Anoop Varghese");
  await call("leads.update", { id, status: "Lost", lostReason: "No response" });
  const { clientCode } = await asha.client("Old Client");
  await expect(call("leads.convertToClient", { id, ...business, clientCode })).rejects.toThrow("conflict");
  expect(await call("leads.get", { id })).toMatchObject({ status: "Lost" });

  const lead = await call("leads.convertToClient", { id, ...business, clientCode: " " });
  expect(lead).toMatchObject({ stage: "Converted", status: "Open" });
  expect(lead).not.toHaveProperty("lostReason");
  const clientId = lead.convertedClientId!;
  expect(await call("clients.get", { id: clientId })).toMatchObject({ clientCode: "CL-0002", ...business });
  await expect(call("leads.convertToClient", { id, ...business })).rejects.toThrow("conflict");
  expect((await call("clients.list", { q: "Silk" })).items).toHaveLength(1);

  await call("clients.delete", { id: clientId });
  expect(await call("leads.convertToClient", { id, ...business })).toHaveProperty("convertedClientId");
});

test("a client that was a lead keeps its contact person, and who works on it while he is here", async () => {
  const bina = await server.hire(asha.user, "Manager", "Bina Shah");
  const person = { mobile: "098765 43210", email: "anoop@silk.example", assignedTo: bina.user.id };
  const lead = () => add("Anoop Varghese", { ...person, city: "Kochi" });
  const [first, second] = [await lead(), await lead()];
  expect(first.mobile).toBe("+919876543210");
  const converted = async ({ id }: typeof first) => {
    const { convertedClientId } = await call("leads.convertToClient", { id, ...business });
    const { items } = await call("clientAssignees.list", { clientId: convertedClientId! });
    return [await call("clients.get", { id: convertedClientId! }), items.map(({ firstName }) => firstName)];
  };
  const client = { contactName: "Anoop Varghese", email: "anoop@silk.example", mobile: "+919876543210" };
  expect(await converted(first)).toMatchObject([{ ...client, assignedTo: bina.user.id }, ["Bina"]]);

  await call("team.deactivate", { id: bina.user.id });
  const [later, assignees] = await converted(second);
  expect(later).toMatchObject(client);
  // The form showed it, and it was emptied there.
  expect(later).not.toHaveProperty("city");
  expect(later).not.toHaveProperty("assignedTo");
  expect(assignees).toEqual([]);
});

test("with access restricted one sees one's own leads, and who manages the stages sees which are in use", async () => {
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

  const { id } = await add("Nobody's");
  const hers = await add("Hers", {}, bina.call);
  expect(hers.assignedTo).toBe(bina.user.id);
  await bina.call("leads.update", { id: hers.id, stage: "Negotiation" });
  expect(await names({}, bina.call)).toEqual(["Hers"]);
  await expect(bina.call("leads.logActivity", { id, kind: "note", content: "Hm" })).rejects.toThrow(
    "not_found",
  );
  await expect(bina.call("leads.convertToClient", { id: hers.id, ...business })).rejects.toThrow("forbidden");

  expect(await names({ stage: "Negotiation" }, chetan.call)).toEqual(["Hers"]);
  const move = { field: "stage", from: "Negotiation", to: "Proposal Sent" } as const;
  expect(await chetan.call("leads.reassignField", move)).toEqual({ reassignedCount: 1 });
  expect(await names({ stage: "Proposal Sent", q: "her" })).toEqual(["Hers"]);
});

test("every firm has its pipeline, also one that is older than that", async () => {
  const labels = async (key: string) => {
    const options = (await call("settings.list", {}))[key] as { label: string }[] | undefined;
    return options?.map(({ label }) => label).join(", ");
  };
  const firm = server.context.store.firm(asha.user.tenantId!, { id: null, now: server.context.clock.now });
  for (const { id } of firm.list("settings", { key: "lead_pipeline_stages" }))
    firm.deletePermanently("settings", id);
  expect(await labels("lead_pipeline_stages")).toBeUndefined();
  await server.restart(() => expect(names()).rejects.toThrow("fetch failed"));
  expect(await labels("lead_pipeline_stages")).toBe("New Lead, Proposal Sent, Negotiation, Converted");
  expect(await labels("lead_statuses")).toBe("Open, Lost");
});
