import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();

test("users see the staff within the scope of their right, and all users see whom they can assign", async () => {
  const { call, user } = await server.openFirm("Rao & Co.", "asha@rao.example");
  const teamLead = await server.hire(user, "Employee", "Lena Lead");
  const junior = await server.hire(user, "Employee", "Jai Junior", teamLead.user.id);
  const listNames = async (callAs: typeof call, q?: string) =>
    (await callAs("team.list", { q })).items.map(({ firstName }) => firstName);
  expect(await listNames(call)).toEqual(["Asha", "Jai", "Lena"]);
  expect(await listNames(call, "junior")).toEqual(["Jai"]);
  expect(await call("team.get", { id: junior.user.id })).toMatchObject({ reportingToName: "Lena Lead" });

  await expect(teamLead.call("team.list", {})).rejects.toThrow("forbidden");
  expect((await teamLead.call("team.listAssignableUsers", {})).items).toHaveLength(3);
  const employee = (await call("roles.list", {})).find(({ name }) => name === "Employee")!;
  const grants = [{ module: "team", action: "view", scope: "team" as const }];
  await call("roles.update", { id: employee.id, grants });
  // Users with different scopes must not get each other's cached answers.
  expect([await listNames(call), await listNames(teamLead.call)]).toEqual([
    ["Asha", "Jai", "Lena"],
    ["Jai", "Lena"],
  ]);
  await expect(teamLead.call("team.get", { id: user.id })).rejects.toThrow("not_found");
});

const { call: owner, user: asha } = await server.openFirm("Mehta & Co.", "asha@mehta.example");
const createRole = (name: string, scope: "all" | "team" | "own", ...rights: string[]) =>
  owner("roles.create", {
    name,
    grants: rights.map((right) => {
      const [module, action] = right.split(":");
      return { module, action, scope };
    }),
  });
await createRole("People", "all", "team:view", "team:create", "team:edit", "team:delete", "clients:view");
await createRole("Team lead", "team", "team:view", "team:create", "team:edit", "clients:view");
await createRole("Clients", "all", "clients:view");
await createRole("Sales", "all", "leads:view");
await createRole("Blind", "all", "team:edit");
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
const teamLead = await server.hire(asha, "Team lead", "Lena Lead");
const junior = await server.hire(asha, "Clients", "Jai Junior", teamLead.user.id);
const seller = await server.hire(asha, "Sales", "Sara Sales");
const colleague = await server.hire(asha, "Clients", "Chetan Das");
const blind = await server.hire(asha, "Blind", "Bo Blind");
const getEmployee = (id: string) => owner("team.get", { id });

test("a new staff member gets an employee code, and can sign in with e-mail address and mobile number", async () => {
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
  const listSalaries = async () =>
    (await call("team.stipendReport", {})).items.map(({ monthlySalary }) => monthlySalary);
  expect(await listSalaries()).toEqual([null, 45000.5, null]);
  await call("team.deactivate", { id: added.id });
  expect(await listSalaries()).toEqual([null, null]);
});

test("an update changes only the sent fields, null clears a field, and an address is replaced as a whole", async () => {
  const updateOwner = (changes: object) => owner("team.update", { id: asha.id, ...changes });
  const address = { line1: "4, Ring Road", city: "Pune" };
  // A number with 320 digits would become infinity in reports.
  await expect(updateOwner({ profile: { costPerHour: "9".repeat(320) } })).rejects.toThrow(
    "validation_failed",
  );
  await updateOwner({ designation: "Partner", profile: { gender: "Female", presentAddress: address } });
  await updateOwner({ department: "Audit", profile: { presentAddress: { line1: "5, Ring Road" } } });
  const changed = await updateOwner({ designation: null, profile: { bloodGroup: "B+" } });
  expect(changed).toMatchObject({ hasEmployeeRecord: true, designation: null, department: "Audit" });
  expect(changed).toMatchObject({
    gender: "Female",
    bloodGroup: "B+",
    presentAddress: { line1: "5, Ring Road" },
  });
  expect(changed.presentAddress).not.toHaveProperty("city");
});

test("staff members can't report to themselves, to their own reports, or to someone without an employee record", async () => {
  const setManager = (id: string, reportingTo: string) => owner("team.update", { id, reportingTo });
  await expect(setManager(teamLead.user.id, teamLead.user.id)).rejects.toThrow("can't report to themselves");
  await expect(setManager(teamLead.user.id, junior.user.id)).rejects.toThrow("already reports to Lena Lead");
  const das = await server.openFirm("Das & Co.", "asha@das.example");
  await expect(setManager(teamLead.user.id, das.user.id)).rejects.toThrow("not_found");
  const { user } = await server.hire(das.user, "Employee", "Bina Shah");
  const toOwner = das.call("team.update", { id: user.id, reportingTo: das.user.id });
  await expect(toOwner).rejects.toThrow("no employee record yet");
});

const grant = (right: string, scope: "all" | "own" = "all") => {
  const [module, action] = right.split(":");
  return { module, action, effect: "grant" as const, scope };
};
const REFUSED_CHANGES: [string, () => Promise<unknown>, string][] = [
  [
    "add an Admin",
    () => people.call("team.addStaff", { email: "a@x.example", displayName: "A", role: "Admin" }),
    "Only an Admin",
  ],
  [
    "add a member with rights that they lack",
    () => people.call("team.addStaff", { email: "a@x.example", displayName: "A", role: "Sales" }),
    "on leads",
  ],
  [
    "assign a role with rights that they lack",
    () => people.call("team.update", { id: junior.user.id, role: "Sales" }),
    "on leads",
  ],
  [
    "change their own role",
    () => people.call("team.update", { id: people.user.id, role: "Clients" }),
    "your own rights",
  ],
  [
    "change their own salary",
    () => people.call("team.update", { id: people.user.id, profile: { monthlySalary: "90000" } }),
    "your own pay",
  ],
  [
    "change their own designation",
    () => admin.call("team.update", { id: admin.user.id, designation: "Partner" }),
    "your own pay, designation",
  ],
  [
    "take the role Admin from a member",
    () => people.call("team.update", { id: admin.user.id, role: "Clients" }),
    "Only an Admin",
  ],
  [
    "grant a right that they lack",
    () =>
      people.call("permissionOverrides.update", {
        id: junior.user.id,
        overrides: [grant("leads:view", "own")],
      }),
    "on leads",
  ],
  [
    "grant themselves a right",
    () =>
      people.call("permissionOverrides.update", { id: people.user.id, overrides: [grant("clients:view")] }),
    "your own rights",
  ],
  [
    "grant a right that they lack, even if the member's role has it",
    () => people.call("permissionOverrides.update", { id: seller.user.id, overrides: [grant("leads:view")] }),
    "on leads",
  ],
  [
    "take a right from the owner",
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
    "add a colleague to their own team to see that person's work",
    () => office.call("team.update", { id: colleague.user.id, reportingTo: office.user.id }),
    "it would give you access to the work",
  ],
  [
    "deactivate themselves",
    () => owner("team.deactivate", { id: asha.id }),
    "You can't deactivate or delete yourself",
  ],
  [
    "delete themselves",
    () => people.call("team.delete", { id: people.user.id }),
    "You can't deactivate or delete yourself",
  ],
  ["delete an Admin", () => people.call("team.delete", { id: admin.user.id }), "Only an Admin"],
  [
    "change a member of another team",
    () => teamLead.call("team.update", { id: colleague.user.id, designation: "Boss" }),
    "not_found",
  ],
  [
    "read a colleague's salary from the answer to an update",
    () => blind.call("team.update", { id: colleague.user.id }),
    "not_found",
  ],
  [
    "see the rights of a member of another team",
    () => teamLead.call("permissionOverrides.get", { id: asha.id }),
    "not_found",
  ],
  [
    "see the audit log of a member of another team",
    () => teamLead.call("auditLog.list", { entityType: "staff", entityId: asha.id }),
    "not_found",
  ],
  [
    "see a colleague's rights without the right to see staff",
    () => junior.call("permissionOverrides.get", { id: teamLead.user.id }),
    "not_found",
  ],
];
test.each(REFUSED_CHANGES)("nobody can %s", async (_what, attempt, reason) => {
  await expect(attempt()).rejects.toThrow(reason);
});

test("the error for a role that the user can't assign belongs to the form's role field", async () => {
  const seller = { email: "a@x.example", displayName: "A", role: "Sales" };
  const fieldErrors = { role: [expect.stringContaining("on leads")] };
  await expect(people.call("team.addStaff", seller)).rejects.toMatchObject({ error: { fieldErrors } });
});

test("a revoked right ends immediately, and users can repeat a grant that they couldn't make themselves", async () => {
  const overrides = [
    { module: "clients", action: "view", effect: "revoke" as const },
    { module: "leads", action: "view", effect: "grant" as const, scope: "own" as const },
  ];
  const saved = await owner("permissionOverrides.update", { id: colleague.user.id, overrides });
  expect(saved.roleDefaults).toEqual({ "clients:view": "all" });
  expect(await colleague.call("permissionOverrides.get", { id: colleague.user.id })).toEqual(saved);
  await expect(colleague.call("clients.list", {})).rejects.toThrow("forbidden");
  // Pia doesn't have the right to see leads, but it was already granted.
  const repeated = saved.overrides.filter(({ module }) => module === "leads");
  await people.call("permissionOverrides.update", { id: colleague.user.id, overrides: repeated });
  await colleague.call("clients.list", {});
});

test("a deactivated member is signed out of all windows immediately, and can sign in again after reactivation", async () => {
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

test("a deleted member's open work is given to the chosen colleague, and completed work stays", async () => {
  const { user } = await server.hire(asha, "Clients", "Dev Deleted");
  const [successor, directReport] = [
    await server.hire(asha, "Clients", "Hema Heir"),
    await server.hire(asha, "Clients", "Ravi Reporter", user.id),
  ];
  const { id: clientId } = await owner("clients.create", {
    businessName: "Silk House",
    legalName: "Silk House",
    businessEntity: "Trust",
    assignedTo: user.id,
  });
  for (const userId of [user.id, successor.user.id]) {
    await owner("clientAssignees.add", { clientId, userId, role: "Assignee" });
  }
  await owner("clientAssignees.add", { clientId, userId: user.id, role: "Auditor" });
  await owner("leads.create", { contactPersonName: "Lata Lead", assignedTo: user.id });
  const getLeadAssignee = async () => (await owner("leads.list", {})).items[0].assignedTo;
  const createTask = (name: string, ...assigneeIds: string[]) =>
    owner("tasks.create", {
      clientId,
      name,
      startDate: "2027-01-05",
      assigneeIds: [...assigneeIds, user.id],
      reviewerIds: [user.id],
    });
  const [open, completedTask, ownTask] = [
    await createTask("Open", asha.id),
    await createTask("Done", asha.id),
    await createTask("Own"),
  ];
  for (const { id } of [completedTask, ownTask])
    await owner("tasks.updateStatus", { id, status: "Completed" });

  await expect(owner("team.delete", { id: user.id, reassignToUserId: user.id })).rejects.toThrow(
    "another person",
  );
  await owner("team.delete", { id: user.id, reassignToUserId: successor.user.id });
  expect(await owner("tasks.get", { id: open.id })).toMatchObject({
    assigneeNames: ["Asha Rao", "Hema Heir"],
    reviewerNames: ["Hema Heir"],
  });
  expect(await owner("tasks.get", { id: completedTask.id })).toMatchObject({
    reviewerNames: ["Dev Deleted"],
  });
  expect((await owner("clients.get", { id: clientId })).assignedTo).toBe(successor.user.id);
  expect(await getLeadAssignee()).toBe(successor.user.id);
  const { items } = await owner("clientAssignees.list", { clientId });
  expect(items.map(({ firstName, role }) => `${firstName} ${role}`)).toEqual([
    "Hema Assignee",
    "Hema Auditor",
  ]);
  expect((await getEmployee(directReport.user.id)).reportingTo).toBe(null);

  // A reopened task loses the deleted member. Without any other assignee, it is given to the client's assignees.
  const reopenTask = ({ id }: { id: string }) => owner("tasks.updateStatus", { id, status: "In Progress" });
  expect(await reopenTask(completedTask)).toMatchObject({ assigneeNames: ["Asha Rao"], reviewerNames: [] });
  expect(await reopenTask(ownTask)).toMatchObject({ assigneeNames: ["Hema Heir"], reviewerNames: [] });

  await owner("team.delete", { id: successor.user.id });
  expect((await owner("tasks.get", { id: open.id })).reviewerNames).toEqual([]);
  expect(await owner("clients.get", { id: clientId })).not.toHaveProperty("assignedTo");
  expect(await getLeadAssignee()).toBeUndefined();
});

test("nothing can be assigned to a former member, but records that are assigned to them can be changed", async () => {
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

  const unassignedClient = await client("Asha Traders");
  const { id: unassignedLeadId } = await call("leads.create", { contactPersonName: "Meera" });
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
    call("clients.update", { id: unassignedClient.id, assignedTo }),
    call("clientAssignees.add", { clientId: unassignedClient.id, userId: assignedTo, role: "Auditor" }),
    call("leads.create", { contactPersonName: "Ravi", assignedTo }),
    call("leads.update", { id: unassignedLeadId, assignedTo }),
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

test("the last member who can manage the settings can't be deactivated", async () => {
  const { call, user } = await server.openFirm("Nair & Co.", "asha@nair.example");
  const { call: adil } = await server.hire(user, "Admin", "Adil Admin");
  const { id } = (await call("roles.list", {})).find(({ name }) => name === "Admin")!;
  await call("roles.update", { id, grants: ["view", "edit"].map((action) => ({ module: "team", action })) });
  await expect(adil("team.deactivate", { id: user.id })).rejects.toThrow("At least one active user");
  await call("team.me", {});
});
