import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();

test("staff is read by who may, as far as the scope goes; everybody reads whom to give work to", async () => {
  const { call, user } = await server.openFirm("Rao & Co.", "asha@rao.example");
  const lead = await server.hire(user, "Employee", "Lena Lead");
  const junior = await server.hire(user, "Employee", "Jai Junior", lead.user.id);
  const names = async (list: typeof call, q?: string) =>
    (await list("team.list", { q })).items.map(({ firstName }) => firstName);
  expect(await names(call)).toEqual(["Asha", "Jai", "Lena"]);
  expect(await names(call, "junior")).toEqual(["Jai"]);
  expect(await call("team.get", { id: junior.user.id })).toMatchObject({ reportingToName: "Lena Lead" });

  await expect(lead.call("team.list", {})).rejects.toThrow("forbidden");
  expect((await lead.call("team.listAssignableUsers", {})).items).toHaveLength(3);
  const employee = (await call("roles.list", {})).find(({ name }) => name === "Employee")!;
  const grants = [{ module: "team", action: "view", scope: "team" as const }];
  await call("roles.update", { id: employee.id, grants });
  // After the owner has read the same.
  expect([await names(call), await names(lead.call)]).toEqual([
    ["Asha", "Jai", "Lena"],
    ["Jai", "Lena"],
  ]);
  await expect(lead.call("team.get", { id: user.id })).rejects.toThrow("not_found");
});

const { call: owner, user: asha } = await server.openFirm("Mehta & Co.", "asha@mehta.example");
const role = (name: string, scope: "all" | "team" | "own", ...rights: string[]) =>
  owner("roles.create", {
    name,
    grants: rights.map((right) => {
      const [module, action] = right.split(":");
      return { module, action, scope };
    }),
  });
await role("People", "all", "team:view", "team:create", "team:edit", "team:delete", "clients:view");
await role("Team lead", "team", "team:view", "team:create", "team:edit", "clients:view");
await role("Clients", "all", "clients:view");
await role("Sales", "all", "leads:view");
await role("Blind", "all", "team:edit");
await owner("roles.create", {
  name: "Office",
  grants: [
    { module: "team", action: "view", scope: "all" },
    { module: "team", action: "edit", scope: "all" },
    { module: "clients", action: "view", scope: "team" },
  ],
});
const office = await server.hire(asha, "Office", "Omar Office");
const admin = await server.hire(asha, "Admin", "Adil Admin");
const people = await server.hire(asha, "People", "Pia People");
const lead = await server.hire(asha, "Team lead", "Lena Lead");
const junior = await server.hire(asha, "Clients", "Jai Junior", lead.user.id);
const seller = await server.hire(asha, "Sales", "Sara Sales");
const colleague = await server.hire(asha, "Clients", "Chetan Das");
const blind = await server.hire(asha, "Blind", "Bo Blind");
const detail = (id: string) => owner("team.get", { id });

test("who is added gets a code and signs in at once, by address and by number", async () => {
  const { call } = await server.openFirm("Iyer & Co.", "asha@iyer.example");
  const profile = { monthlySalary: "45000.50", presentAddress: { line1: "4, Ring Road", city: "" } };
  const bina = {
    email: "Bina@Iyer.example",
    displayName: "Bina Shah",
    mobile: "98450 11111",
    profile,
  };
  const added = await call("team.addStaff", { ...bina, role: "Manager", designation: "Partner" });
  expect(added).toMatchObject({ email: "bina@iyer.example", status: "active", role: "Manager" });
  expect(await call("team.get", { id: added.id })).toMatchObject({
    employeeCode: "EMP-001",
    presentAddress: { line1: "4, Ring Road" },
  });
  for (const identifier of ["bina@iyer.example", "+919845011111"]) {
    expect((await server.signIn(identifier)).user.id).toBe(added.id);
  }
  const rows = [
    { email: "bina@iyer.example", displayName: "Bina Again" },
    { email: "asha@mehta.example", displayName: "Of Another Firm" },
    { email: "chetan@iyer.example", displayName: "Chetan Das" },
    { email: "deepa@iyer.example", displayName: "Deepa Nair", role: "Chef" },
  ];
  const { created, failed } = await call("team.import", { rows });
  expect({ created, rows: failed.map(({ row }) => row) }).toEqual({ created: 1, rows: [1, 2, 4] });
  const salaries = async () =>
    (await call("team.stipendReport", {})).items.map(({ monthlySalary }) => monthlySalary);
  expect(await salaries()).toEqual([null, 45000.5, null]);
  await call("team.deactivate", { id: added.id });
  expect(await salaries()).toEqual([null, null]);
});

test("an update changes what it names: an owner gets a record, null clears, an address is replaced whole", async () => {
  const update = (changes: object) => owner("team.update", { id: asha.id, ...changes });
  const address = { line1: "4, Ring Road", city: "Pune" };
  // Reports would compute with infinity.
  await expect(update({ profile: { costPerHour: "9".repeat(320) } })).rejects.toThrow("validation_failed");
  await update({ designation: "Partner", profile: { gender: "Female", presentAddress: address } });
  await update({ department: "Audit", profile: { presentAddress: { line1: "5, Ring Road" } } });
  const changed = await update({ designation: null, profile: { bloodGroup: "B+" } });
  expect(changed).toMatchObject({ hasEmployeeRecord: true, designation: null, department: "Audit" });
  expect(changed).toMatchObject({
    gender: "Female",
    bloodGroup: "B+",
    presentAddress: { line1: "5, Ring Road" },
  });
  expect(changed.presentAddress).not.toHaveProperty("city");
});

test("nobody reports to himself, in a ring, or to who has no record", async () => {
  const report = (id: string, reportingTo: string) => owner("team.update", { id, reportingTo });
  await expect(report(lead.user.id, lead.user.id)).rejects.toThrow("reports to himself");
  await expect(report(lead.user.id, junior.user.id)).rejects.toThrow("reports to Lena Lead already");
  const das = await server.openFirm("Das & Co.", "asha@das.example");
  await expect(report(lead.user.id, das.user.id)).rejects.toThrow("not_found");
  const { user } = await server.hire(das.user, "Employee", "Bina Shah");
  const toOwner = das.call("team.update", { id: user.id, reportingTo: das.user.id });
  await expect(toOwner).rejects.toThrow("no employee record yet");
});

const grant = (right: string, scope: "all" | "own" = "all") => {
  const [module, action] = right.split(":");
  return { module, action, effect: "grant" as const, scope };
};
const CANNOT: [string, () => Promise<unknown>, string][] = [
  [
    "add an Admin",
    () => people.call("team.addStaff", { email: "a@x.example", displayName: "A", role: "Admin" }),
    "Only an Admin",
  ],
  [
    "hire with rights he lacks",
    () => people.call("team.addStaff", { email: "a@x.example", displayName: "A", role: "Sales" }),
    "on leads",
  ],
  [
    "give a role with rights he lacks",
    () => people.call("team.update", { id: junior.user.id, role: "Sales" }),
    "on leads",
  ],
  [
    "change his own role",
    () => people.call("team.update", { id: people.user.id, role: "Clients" }),
    "his own rights",
  ],
  [
    "raise his own pay",
    () => people.call("team.update", { id: people.user.id, profile: { monthlySalary: "90000" } }),
    "his own pay",
  ],
  [
    "promote himself",
    () => admin.call("team.update", { id: admin.user.id, designation: "Partner" }),
    "his own pay, designation",
  ],
  [
    "unmake an Admin",
    () => people.call("team.update", { id: admin.user.id, role: "Clients" }),
    "Only an Admin",
  ],
  [
    "grant what he lacks",
    () =>
      people.call("permissionOverrides.update", {
        id: junior.user.id,
        overrides: [grant("leads:view", "own")],
      }),
    "on leads",
  ],
  [
    "grant himself something",
    () =>
      people.call("permissionOverrides.update", { id: people.user.id, overrides: [grant("clients:view")] }),
    "his own rights",
  ],
  [
    "keep for somebody what only the role grants",
    () => people.call("permissionOverrides.update", { id: seller.user.id, overrides: [grant("leads:view")] }),
    "on leads",
  ],
  [
    "restrict the owner",
    () =>
      admin.call("permissionOverrides.update", {
        id: asha.id,
        overrides: [{ module: "clients", action: "view", effect: "revoke" }],
      }),
    "owns the firm's account",
  ],
  [
    "give the owner another role",
    () => owner("team.update", { id: asha.id, role: "Employee" }),
    "owns the firm's account",
  ],
  [
    "see a colleague's work by making him report to himself",
    () => office.call("team.update", { id: colleague.user.id, reportingTo: office.user.id }),
    "You would see",
  ],
  ["deactivate himself", () => owner("team.deactivate", { id: asha.id }), "Nobody deactivates"],
  ["delete himself", () => people.call("team.delete", { id: people.user.id }), "Nobody deactivates"],
  ["delete an Admin", () => people.call("team.delete", { id: admin.user.id }), "Only an Admin"],
  [
    "edit who isn't in his team",
    () => lead.call("team.update", { id: colleague.user.id, designation: "Boss" }),
    "not_found",
  ],
  [
    "read what a colleague earns from the answer to a change",
    () => blind.call("team.update", { id: colleague.user.id }),
    "not_found",
  ],
  [
    "see the rights of who isn't in his team",
    () => lead.call("permissionOverrides.get", { id: asha.id }),
    "not_found",
  ],
  [
    "see the history of who isn't in his team",
    () => lead.call("auditLog.list", { entityType: "staff", entityId: asha.id }),
    "not_found",
  ],
  [
    "see a colleague's rights without a right to",
    () => junior.call("permissionOverrides.get", { id: lead.user.id }),
    "not_found",
  ],
];
test.each(CANNOT)("nobody can %s", async (_what, attempt, reason) => {
  await expect(attempt()).rejects.toThrow(reason);
});

test("whoever may not give a role is brought to its field", async () => {
  const seller = { email: "a@x.example", displayName: "A", role: "Sales" };
  const fieldErrors = { role: [expect.stringContaining("on leads")] };
  await expect(people.call("team.addStaff", seller)).rejects.toMatchObject({ error: { fieldErrors } });
});

test("a right taken from one member holds at once, and what he has is no gift of who repeats it", async () => {
  const overrides = [
    { module: "clients", action: "view", effect: "revoke" as const },
    { module: "leads", action: "view", effect: "grant" as const, scope: "own" as const },
  ];
  const saved = await owner("permissionOverrides.update", { id: colleague.user.id, overrides });
  expect(saved.roleDefaults).toEqual({ "clients:view": "all" });
  expect(await colleague.call("permissionOverrides.get", { id: colleague.user.id })).toEqual(saved);
  await expect(colleague.call("clients.list", {})).rejects.toThrow("forbidden");
  // Pia may not see leads herself.
  const repeated = saved.overrides.filter(({ module }) => module === "leads");
  await people.call("permissionOverrides.update", { id: colleague.user.id, overrides: repeated });
  await colleague.call("clients.list", {});
});

test("whoever is deactivated is out at once, in all windows, until he is let in again", async () => {
  const { user, accessToken, email, call } = await server.hire(asha, "Clients", "Gita Gone");
  const window = await server.connectWindow(accessToken);
  expect(await people.call("team.deactivate", { id: user.id })).toMatchObject({ status: "suspended" });
  await expect.poll(window.disconnectReason).toBe("io server disconnect");
  await expect(call("team.me", {})).rejects.toThrow("unauthenticated");
  await expect(server.signIn(email)).rejects.toThrow("deactivated");
  await people.call("team.reactivate", { id: user.id });
  await expect(call("team.me", {})).rejects.toThrow("unauthenticated");
  expect((await server.signIn(email)).user.id).toBe(user.id);
});

test("a deleted member's open work goes to whom it is given, and what is done stays his", async () => {
  const { user } = await server.hire(asha, "Clients", "Dev Deleted");
  const [heir, reporter] = [
    await server.hire(asha, "Clients", "Hema Heir"),
    await server.hire(asha, "Clients", "Ravi Reporter", user.id),
  ];
  const { id: clientId } = await owner("clients.create", {
    businessName: "Silk House",
    legalName: "Silk House",
    businessEntity: "Trust",
    assignedTo: user.id,
  });
  for (const userId of [user.id, heir.user.id]) {
    await owner("clientAssignees.add", { clientId, userId, role: "Assignee" });
  }
  await owner("clientAssignees.add", { clientId, userId: user.id, role: "Auditor" });
  await owner("leads.create", { contactPersonName: "Lata Lead", assignedTo: user.id });
  const leadHolder = async () => (await owner("leads.list", {})).items[0].assignedTo;
  const task = (name: string, ...assigneeIds: string[]) =>
    owner("tasks.create", {
      clientId,
      name,
      startDate: "2027-01-05",
      assigneeIds: [...assigneeIds, user.id],
      reviewerIds: [user.id],
    });
  const [open, done, own] = [await task("Open", asha.id), await task("Done", asha.id), await task("Own")];
  for (const { id } of [done, own]) await owner("tasks.updateStatus", { id, status: "Completed" });

  await expect(owner("team.delete", { id: user.id, reassignToUserId: user.id })).rejects.toThrow("else");
  await owner("team.delete", { id: user.id, reassignToUserId: heir.user.id });
  expect(await owner("tasks.get", { id: open.id })).toMatchObject({
    assigneeNames: ["Asha Rao", "Hema Heir"],
    reviewerNames: ["Hema Heir"],
  });
  expect(await owner("tasks.get", { id: done.id })).toMatchObject({ reviewerNames: ["Dev Deleted"] });
  expect((await owner("clients.get", { id: clientId })).assignedTo).toBe(heir.user.id);
  expect(await leadHolder()).toBe(heir.user.id);
  const { items } = await owner("clientAssignees.list", { clientId });
  expect(items.map(({ firstName, role }) => `${firstName} ${role}`)).toEqual([
    "Hema Assignee",
    "Hema Auditor",
  ]);
  expect((await detail(reporter.user.id)).reportingTo).toBe(null);

  // What was closed opens again without him, and the client's own people take what is nobody's.
  const reopen = ({ id }: { id: string }) => owner("tasks.updateStatus", { id, status: "In Progress" });
  expect(await reopen(done)).toMatchObject({ assigneeNames: ["Asha Rao"], reviewerNames: [] });
  expect(await reopen(own)).toMatchObject({ assigneeNames: ["Hema Heir"], reviewerNames: [] });

  await owner("team.delete", { id: heir.user.id });
  expect((await owner("tasks.get", { id: open.id })).reviewerNames).toEqual([]);
  expect(await owner("clients.get", { id: clientId })).not.toHaveProperty("assignedTo");
  expect(await leadHolder()).toBeUndefined();
});

test("nobody is given to who has left, and what he holds can still be changed otherwise", async () => {
  const { call, user, client } = await server.openFirm("Iyer & Co.", "asha@leavers.example");
  const dev = await server.hire(user, "Manager", "Dev Nair");
  const junior = await server.hire(user, "Employee", "Jai Junior", dev.user.id);
  const assignedTo = dev.user.id;
  const { id: clientId } = await client("Silk House", { assignedTo });
  const { id: leadId } = await call("leads.create", { contactPersonName: "Lata", assignedTo });
  await call("team.deactivate", { id: assignedTo });
  await call("clients.update", { id: clientId, assignedTo, businessName: "Silk Mill" });
  await call("leads.update", { id: leadId, assignedTo, city: "Pune" });
  await call("team.update", { id: junior.user.id, reportingTo: assignedTo, department: "Audit" });

  const free = await client("Asha Traders");
  const { id: lead } = await call("leads.create", { contactPersonName: "Meera" });
  const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Iyer & Co." });
  const dates = { issueDate: "2027-01-05", dueDate: "2027-01-20" };
  const line = { description: "Travel", price: 100 };
  const { id: invoiceId } = await call("invoices.create", {
    ...dates,
    documentType: "invoice",
    billingOrgId,
    clientId,
    lineItems: [line],
  });
  const choices = [
    client("Deccan Traders", { assignedTo }),
    call("clients.update", { id: free.id, assignedTo }),
    call("clientAssignees.add", { clientId: free.id, userId: assignedTo, role: "Auditor" }),
    call("leads.create", { contactPersonName: "Ravi", assignedTo }),
    call("leads.update", { id: lead, assignedTo }),
    call("invoiceUserLinks.add", { invoiceId, userId: assignedTo }),
    call("team.update", { id: user.id, reportingTo: assignedTo }),
  ];
  for (const choice of await Promise.allSettled(choices)) {
    expect(choice).toMatchObject({
      status: "rejected",
      reason: { message: expect.stringContaining("Dev Nair has left") },
    });
  }
});

test("somebody is always left who can manage the settings", async () => {
  const { call, user } = await server.openFirm("Nair & Co.", "asha@nair.example");
  const { call: adil } = await server.hire(user, "Admin", "Adil Admin");
  const { id } = (await call("roles.list", {})).find(({ name }) => name === "Admin")!;
  await call("roles.update", { id, grants: ["view", "edit"].map((action) => ({ module: "team", action })) });
  await expect(adil("team.deactivate", { id: user.id })).rejects.toThrow("Nobody would be left");
  await call("team.me", {});
});
