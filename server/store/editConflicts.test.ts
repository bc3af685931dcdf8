import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const { call, client } = await server.openFirm("Rao & Co.", "asha@rao.example");
const { id: clientId } = await client("Silk House");
const [{ id: masterId }] = (await call("passwordMasters.list", {})).items;
const expiryDate = "2028-01-01";
const dsc = { dscType: "Client DSC", displayId: "DSC-1", holderName: "Old", dscClass: "Class 3" } as const;
const agreement = { documentName: "Old", engagementStart: "2027-01-01", billingFrequency: "Monthly" };

test.each([
  ["clients", "legalName", () => client("Old")],
  ["leads", "businessName", () => call("leads.create", { contactPersonName: "Anoop", businessName: "Old" })],
  [
    "clientContacts",
    "designation",
    () => call("clientContacts.create", { clientId, firstName: "Meera", designation: "Old" }),
  ],
  ["clientGroups", "name", () => call("clientGroups.create", { name: "Old" })],
  ["clientAgreements", "documentName", () => call("clientAgreements.create", { clientId, ...agreement })],
  [
    "clientPasswords",
    "username",
    () => call("clientPasswords.create", { clientId, masterId, username: "Old", password: "4711" }),
  ],
  ["dsc", "holderName", () => call("dsc.create", { clientId, expiryDate, ...dsc })],
  ["licenses", "licenseName", () => call("licenses.create", { clientId, expiryDate, licenseName: "Old" })],
  ["billingOrgs", "legalName", () => call("billingOrgs.create", { legalName: "Old" })],
  [
    "services",
    "description",
    () =>
      call("services.create", { name: "Audit", category: "Audit", frequency: "Yearly", description: "Old" }),
  ],
] as const)(
  "%s: if a colleague has changed the %s, the next change is refused and shows the colleague's value",
  async (area, field, create) => {
    const { id } = await create();
    const change = (value: string) =>
      call(`${area}.update`, { id, [field]: value, madeOf: { [field]: "Old" } });
    await change("Theirs");
    const keep = "A colleague has changed this to “Theirs”. Save again to keep your value.";
    await expect(change("Mine")).rejects.toMatchObject({ error: { fieldErrors: { [field]: [keep] } } });
    // The same update is sent again if its answer was lost.
    expect(await change("Theirs")).toMatchObject({ [field]: "Theirs" });
  },
);

test("a colleague's change of a member's salary isn't overwritten", async () => {
  const member = { email: "bina@rao.example", displayName: "Bina Shah", profile: { monthlySalary: "40000" } };
  const { id } = await call("team.addStaff", member);
  const pay = (monthlySalary: string) =>
    call("team.update", { id, profile: { monthlySalary }, madeOf: { monthlySalary: "40000" } });
  await pay("45000");
  await expect(pay("42000")).rejects.toThrow("A colleague has changed this since you opened it");
  expect(await pay("45000")).toMatchObject({ monthlySalary: "45000" });
});

test("a colleague's change of a lead score, a filing number or feedback isn't overwritten", async () => {
  const { id } = await call("leads.create", { contactPersonName: "Bina" });
  const score = (engagement: number) =>
    call("leads.updateScore", { id, engagement, madeOf: { engagement: 0 } });
  await score(40);
  await expect(score(60)).rejects.toThrow("A colleague has changed this since you opened it");
  const task = await call("tasks.create", { clientId, name: "GST Return", startDate: "2027-01-05" });
  const file = (filingNo: string) =>
    call("tasks.updateBilling", { id: task.id, filingNo, madeOf: { filingNo: null } });
  await file("ARN-1");
  await expect(file("ARN-2")).rejects.toThrow("A colleague has changed this since you opened it");
  const employeeId = (await call("team.addStaff", { email: "anoop@rao.example", displayName: "Anoop" })).id;
  const rate = (feedback: string) =>
    call("taskFeedback.upsert", {
      taskId: task.id,
      employeeId,
      role: "Assignee",
      rating: 4,
      feedback,
      madeOf: { rating: null, feedback: "" },
    });
  await rate("Thorough.");
  await expect(rate("Slow.")).rejects.toThrow("A colleague has changed this since you opened it");
});

test("only fields of the update are compared: otherwise, the error could contain an encrypted password", async () => {
  const { id } = await call("clientPasswords.create", {
    clientId,
    masterId,
    username: "a",
    password: "4711",
  });
  const change = { id, username: "b", madeOf: { sealed: "" } };
  expect(await call("clientPasswords.update", change)).toMatchObject({ username: "b" });
});

test("if an update without an answer has cleared a field, the next change is told that the field is empty", async () => {
  const { id } = await client("Jute House", { city: "Surat" });
  await call("clients.update", { id, city: "" });
  const typedBack = call("clients.update", { id, madeOf: { city: "Surat" } });
  await expect(typedBack).rejects.toMatchObject({ error: { stored: { city: null } } });
});

test("dates in a conflict message look as on the screens", async () => {
  const { id } = await call("licenses.create", { clientId, expiryDate, licenseName: "Trade" });
  const change = (day: string) => call("licenses.update", { id, expiryDate: day, madeOf: { expiryDate } });
  await change("2028-03-31");
  await expect(change("2028-02-29")).rejects.toMatchObject({
    error: { fieldErrors: { expiryDate: [expect.stringContaining("“31 Mar 2028”")] } },
  });
});
