import { startTestServer } from "@server/testing";
import type { Locator } from "playwright";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";

const DAY = 24 * 3600;
const server = await startTestServer({ accessTokenSeconds: 30 * DAY });
const { call, client, user, email } = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { id: clientId } = await client("Silk House");
const { id: billingOrgId } = await call("billingOrgs.create", { legalName: "Rao & Partners" });
const { id: taskId } = await call("tasks.create", {
  clientId,
  name: "Reply to notice",
  startDate: "2027-01-04",
  assigneeIds: [user.id],
});
await call("recurringInvoiceTemplates.create", {
  billingOrgId,
  clientId,
  frequency: "monthly",
  nextRunDate: "2027-01-31",
  lineItemsTemplate: [{ description: "Retainer", price: 1000 }],
});
const { electron, page } = await startSignedIn(server, email);
await page.clock.setFixedTime(server.context.clock.now());

const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
const sees = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const goTo = (module: string) =>
  page.getByRole("navigation", { name: "Workspace" }).getByText(module, { exact: true }).click();
const invoices = async () => (await call("invoices.list", {})).items.length;
const day = async () => {
  const date = server.context.clock.attendanceDay();
  return (await call("attendance.list", { id: user.id, from: date, to: date })).items[0];
};

/** The second press comes when the first is done, and another button may stand there. */
async function doubleClick(control: Locator, seesFirst: () => Promise<void>) {
  const { x, y, width, height } = (await control.boundingBox())!;
  await page.mouse.click(x + width / 2, y + height / 2);
  await seesFirst();
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
}

/** The server does what it is asked, and its answers to these addresses don't arrive: all of them, or so many. */
const loseAnswers = (addresses: string, most = 1000) =>
  electron.evaluate(
    (_, [lost, times]) => Object.assign(process.env, { LOST_ANSWERS: lost, LOSSES: times }),
    [addresses, String(most)],
  );
await electron.evaluate(({ net }) => {
  const { fetch } = net;
  net.fetch = async (address, request) => {
    const answer = await fetch.call(net, address, request);
    const lost = process.env.LOST_ANSWERS;
    const left = Number(process.env.LOSSES);
    if (!lost || !String(address).includes(lost) || left === 0) return answer;
    process.env.LOSSES = String(left - 1);
    throw new Error("The connection was cut.");
  };
});

test("a press that only closes a list doesn't use up the next one", async () => {
  await goTo("Task");
  await button("Add task").click();
  const choose = async (label: string, name: string, role: "option" | "checkbox") => {
    await page.getByRole("dialog").getByText(label).click();
    await page.getByRole(role, { name }).last().click();
  };
  await choose("Select client", "Silk House", "option");
  await page.getByLabel("Task Name").fill("Audit");
  await page.getByLabel("Start Date").fill("2027-01-04");
  await choose("Select assignees", "Asha", "checkbox");
  const { x, y } = (await page.getByText("Submit", { exact: true }).boundingBox())!;
  await page.mouse.click(x + 5, y + 5);
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  await page.getByRole("dialog").waitFor({ state: "detached" });
  expect((await call("tasks.list", {})).items.filter(({ name }) => name === "Audit")).toHaveLength(1);
});

test("a press on what is still loading doesn't use up the next one", async () => {
  const { id } = await client("Cotton House");
  for (const owner of [clientId, id])
    await call("clientContacts.create", { clientId: owner, firstName: "Meena" });
  const openContacts = async (name: string) => {
    await goTo("Clients");
    await page.getByRole("row", { name }).click();
    await page.getByRole("tab", { name: "Contacts", exact: true }).click();
  };
  await openContacts("Silk House");
  const { x, y } = (await button("Edit contact").boundingBox())!;
  const arrive = await electron.evaluateHandle(({ net }) => {
    const { fetch } = net;
    let arrive = () => {};
    const held = new Promise<void>((resolve) => {
      arrive = resolve;
    });
    net.fetch = async (address, request) => {
      if (String(address).includes("client-contacts")) await held;
      return fetch.call(net, address, request);
    };
    return arrive;
  });
  await openContacts("Cotton House");
  await sees("Loading contacts…");
  await page.mouse.click(x + 5, y + 5);
  await arrive.evaluate((answer) => answer());
  await button("Edit contact").waitFor();
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  await page.getByRole("dialog").getByRole("button", { name: "Cancel" }).click();
});

test("a double click leaves open what its first press has opened, and the next press closes it", async () => {
  const notifications = page.getByRole("dialog", { name: "Notifications" });
  await button("Notifications").dblclick();
  await page.waitForTimeout(600);
  expect(await notifications.count()).toBe(1);
  await button("Notifications").click();
  await notifications.waitFor({ state: "detached" });
});

test("a double click and a held key issue one invoice", async () => {
  await goTo("Invoices");
  await page.getByRole("tab", { name: "Recurring Invoice" }).click();
  await doubleClick(button("Generate Now"), () => sees("Generated INV-26-27-0001"));
  await button("Generate Now").focus();
  for (let repeat = 0; repeat < 30; repeat += 1) {
    await page.keyboard.down("Enter");
    await page.waitForTimeout(30);
  }
  await page.keyboard.up("Enter");
  await sees("Generated INV-26-27-0002");
  expect(await invoices()).toBe(2);
});

test("a double click starts the timer, and begins the day", async () => {
  await goTo("Task");
  await page.getByRole("tab", { name: "Task List" }).click();
  await page.getByRole("row", { name: "Reply to notice" }).click();
  await doubleClick(button("Start Timer"), () => button(/^Stop Timer/).waitFor());
  await goTo("Home");
  await doubleClick(button("Punch In"), () => button("Punch Out").waitFor());
  await page.waitForTimeout(300);
  expect((await call("timesheet.getActiveTimer", { taskId })).timer).not.toBeNull();
  expect(await day()).toMatchObject({ clockOut: null });
});

test("a key that is pressed twice stops the timer and doesn't start it again, and removes one department", async () => {
  // On a busy machine the second press may come late.
  await page.evaluate(() => {
    Object.defineProperty(KeyboardEvent.prototype, "timeStamp", { value: 0, configurable: true });
  });
  await goTo("Task");
  await page.getByRole("row", { name: "Reply to notice" }).click();
  // Held down, it is one press.
  await button(/^Stop Timer/).focus();
  for (const _ of ["pressed", "repeated"]) await page.keyboard.down("Space");
  await page.keyboard.up("Space");
  await expect.poll(() => button("Start Timer").isEnabled()).toBe(true);
  // While the server is slow, some of the presses meet a button that is disabled and has lost the focus.
  await page.evaluate(() => (document.activeElement as HTMLElement).blur());
  await page.keyboard.press("Space");
  await button("Start Timer").press("Space");
  await page.waitForTimeout(300);
  expect((await call("timesheet.getActiveTimer", { taskId })).timer).toBeNull();
  await button("Start Timer").press("Enter");
  await button(/^Stop Timer/).waitFor();

  // The next one's button has the focus by then.
  await page.getByRole("button", { name: "Account of" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await button("Departments").click();
  await button("Remove Audit").press("Space");
  await page.keyboard.press("Space");
  await page.waitForTimeout(300);
  expect((await call("settings.list", {})).departments).toEqual(["Compliance", "Direct Tax", "Accounts"]);
  await page.evaluate(() => Reflect.deleteProperty(KeyboardEvent.prototype, "timeStamp"));
});

test("a button that was refused goes on showing what others do", async () => {
  const { id } = await call("tasks.create", { clientId, name: "Stock audit", startDate: "2027-01-04" });
  await goTo("Task");
  await page.getByRole("row", { name: "Stock audit" }).click();
  await electron.evaluate(({ net }) => {
    const { fetch } = net;
    const error = { code: "conflict", message: "Not now.", requestId: "" };
    net.fetch = async (address, request) => {
      if (!String(address).includes("timer/start")) return fetch.call(net, address, request);
      net.fetch = fetch;
      return Response.json({ ok: false, error }, { status: 409 });
    };
  });
  await button("Start Timer").click();
  await sees("Not now.");
  await call("timesheet.startTimer", { taskId: id });
  await button(/^Stop Timer/).waitFor();
  await goTo("Home");
});

test("a punch whose answer gets lost is done once, and the next press doesn't undo it", async () => {
  await loseAnswers("clock-out");
  await button("Punch Out").click();
  await sees("Punched out");
  expect(await day()).toMatchObject({ clockOut: expect.any(String) });

  server.advanceClock(DAY);
  await page.clock.setFixedTime(server.context.clock.now());
  await button("Punch In").waitFor();
  await loseAnswers("/v1/");
  await button("Punch In").click();
  await sees("Could not update attendance");
  await loseAnswers("");
  // By now the page knows that he is at work.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await page.getByText(/^0\dh 0\dm$/).waitFor();
  await button("Punch In").click();
  await sees("Punched in");
  await button("Punch Out").waitFor();
  expect(await day()).toMatchObject({ clockIn: expect.any(String), clockOut: null });
});

const receive = (amount: number) =>
  call("payments.record", {
    billingOrgId,
    clientId,
    amount,
    method: "UPI",
    paymentDate: server.context.clock.today(),
    allocations: [],
  });

test("an answer that gets lost once is asked for again: one press deletes one receipt", async () => {
  await receive(100);
  await receive(200);
  await goTo("Invoices");
  await page.getByRole("tab", { name: /^Receipt/ }).click();
  await loseAnswers("payments/delete", 1);
  await button(/^Delete receipt/)
    .first()
    .click();
  await sees("Receipt deleted");
  expect((await call("payments.list", {})).items).toHaveLength(1);
});

test("what is gone counts as deleted, though no answer ever came", async () => {
  const bin = button(/^Delete receipt/);
  await page.getByText("Receipt deleted").waitFor({ state: "detached" });
  await loseAnswers("payments/delete");
  await bin.click();
  await sees("Receipt deleted");

  // Nobody knows on a dead line.
  await receive(300);
  await bin.waitFor();
  await loseAnswers("/v1/");
  await bin.click();
  await sees("Could not delete receipt");
  await loseAnswers("");
});

test("a request that is decided without an answer counts as decided: the next one takes its place", async () => {
  const bina = await server.hire(user, "Employee", "Bina Shah");
  const day = server.context.clock.today();
  await bina.call("leave.create", { startDate: day, endDate: day, days: 1, leaveType: "lwp" });
  await bina.call("reimbursement.create", { category: "Travel", expenseDate: day, amount: 320 });
  await loseAnswers("/approve");
  await button("Action Center").click();
  for (const [tab, told] of [
    ["Leave Approvals", "Leave request decided"],
    ["Reimbursement", "Reimbursement decided"],
  ]) {
    await page.getByRole("tab", { name: tab }).click();
    await button("Approve").click();
    await sees(told);
  }
  await loseAnswers("");
});

test("a to-do that is ticked without an answer counts as done: the next one takes its place", async () => {
  for (const title of ["Call the bank", "Call the registrar"]) await call("todos.create", { title });
  await loseAnswers("/todos/complete");
  await button("To-Do").click();
  await page.getByRole("checkbox").first().click();
  await sees("To-do completed");
  await loseAnswers("");
});

test("notes whose answer gets lost once count as saved", async () => {
  await goTo("Home");
  await page.getByRole("tab", { name: "Notes", exact: true }).click();
  const notes = page.getByPlaceholder("Start typing your notes…");
  await notes.waitFor();
  await loseAnswers("/v1/notes", 1);
  await notes.fill("Call the bank");
  await sees("All changes saved");
  expect(await page.getByText("Could not save notes").count()).toBe(0);
});

test("a switch that is pressed again before it is done ends as it was left", async () => {
  const registration = { name: "GST Registration", category: "GST", frequency: "-" } as const;
  await call("services.create", { ...registration, isRecurring: false });
  await goTo("Clients");
  await page.getByRole("row", { name: "Silk House" }).click();
  await page.getByRole("tab", { name: "Services", exact: true }).click();
  await page.getByRole("tab", { name: "All", exact: true }).click();
  await loseAnswers("/toggle", 1);
  await page.getByRole("switch").press("Space");
  await page.getByRole("switch").press("Space");
  await expect.poll(() => electron.evaluate(() => process.env.LOSSES)).toBe("0");
  const isTaken = async () => (await call("clientServiceEnrollments.list", { clientId })).items[0].enabled;
  await expect.poll(isTaken).toBe(false);
});

test("a line whose saving got no answer is billed once, as it was corrected since", async () => {
  await goTo("Invoices");
  await page.getByRole("tab", { name: "Recurring Invoice" }).click();
  await page.getByRole("row", { name: "Silk House" }).click();
  await button("Add Line").click();
  await page.getByLabel("Description of line 2").fill("Filing fee");
  await page.getByLabel("Price of line 2").fill("600");
  await loseAnswers("templates/update");
  await button("Save Template").click();
  const failure = page.getByText("Could not save recurring invoice template");
  await failure.waitFor();
  await button("Dismiss").last().click();
  await loseAnswers("");
  // The second try doesn't even arrive. The first is still his own.
  await server.restart(async () => {
    await page.getByLabel("Price of line 2").fill("625");
    await button("Save Template").click();
    await failure.waitFor();
  });
  await page.getByLabel("Price of line 2").fill("650");
  await button("Save Template").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  const prices = async () =>
    (await call("recurringInvoiceTemplates.list", {})).items[0].lineItemsTemplate.map(({ price }) => price);
  expect(await prices()).toEqual([1000, 650]);

  // What is typed back after such a try is a change once more.
  await page.getByRole("row", { name: "Silk House" }).click();
  await page.getByLabel("Price of line 2").fill("900");
  await loseAnswers("templates/update");
  await button("Save Template").click();
  await failure.waitFor();
  await loseAnswers("");
  await page.getByLabel("Price of line 2").fill("650");
  await button("Save Template").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  expect(await prices()).toEqual([1000, 650]);
});

test("an entry's old value that is typed back after a try without an answer is saved", async () => {
  const { id: companyId } = await call("secretarial.companies.create", {
    name: "Silk House Private Limited",
    kind: "Private Limited",
  });
  const data = { event: "Creation", chargeId: "C-1", amount: "40000" };
  await call("secretarial.records.create", { companyId, register: "charges", data });
  await goTo("Secretarial");
  await page.getByRole("navigation", { name: "Registers" }).getByRole("button", { name: "Charges" }).click();
  await button("Edit").click();
  const amount = page.getByRole("dialog").getByLabel("Amount secured (₹)");
  await amount.fill("99000");
  await loseAnswers("records/update");
  await button("Save changes").click();
  await sees("Could not save entry");
  await loseAnswers("");
  await page.getByRole("row", { name: "99,000", includeHidden: true }).waitFor();
  await amount.fill("40000");
  await button("Save changes").click();
  await page.getByRole("row", { name: "40,000" }).waitFor();
});

const openAccount = async (item: string) => {
  await page.getByRole("button", { name: "Account of" }).click();
  await page.getByRole("menuitem", { name: item }).click();
};

test("a middle name that is saved again after a try without an answer isn't doubled", async () => {
  await openAccount("My Profile");
  await button("Edit").click();
  // The last name is "Rao". The server returns "Devi Rao".
  await page.getByLabel("First Name").fill("Asha Devi");
  for (let step = 1; step < 4; step++) await button("Next").press("Enter");
  await loseAnswers("team/update");
  await button("Save Changes").click();
  await sees("Could not save changes");
  await loseAnswers("");
  await button("Save Changes").click();
  await sees("Employee updated");
  expect(await call("team.me", {})).toMatchObject({ firstName: "Asha", lastName: "Devi Rao" });
});

test("a shift gets back its old name after a try without an answer", async () => {
  await openAccount("Settings");
  await button("Business Hours").click();
  const shift = page.getByLabel("Shift Name");
  const name = await shift.inputValue();
  await shift.fill("Early");
  await loseAnswers("v1/settings");
  await button("Save Shifts").click();
  await sees("Could not save shifts");
  await loseAnswers("");
  await shift.fill(name);
  await button("Save Shifts").click();
  await sees("Shifts saved");
  expect((await call("settings.list", {})).shifts).toMatchObject([{ name }]);
});

test("logged time gets back its task after a try without an answer", async () => {
  const times = { date: "2027-01-04", startTime: "09:00", endTime: "10:00" };
  await call("timesheet.create", { ...times, logType: "task_linked", taskId });
  await goTo("Home");
  await page.getByRole("tab", { name: "Attendance" }).click();
  await page.getByRole("tab", { name: "Timesheet" }).click();
  await button("Edit timesheet entry 09:00–10:00").click();
  const chooseType = async (type: string) => {
    await page.getByLabel("Timesheet Log Type").click();
    await page.getByRole("option", { name: type, exact: true }).click();
  };
  await chooseType("Non Task Linked Time");
  await page.getByRole("dialog").getByLabel("Name").fill("Training");
  await loseAnswers("logs/update");
  await button("Save Changes").click();
  await sees("Could not update entry");
  await loseAnswers("");
  await chooseType("Task Linked Time");
  await button("Save Changes").click();
  await sees("Timesheet entry updated");
  const { items } = await call("timesheet.list", { from: times.date, to: times.date });
  expect(items).toMatchObject([{ taskId, name: "Reply to notice" }]);
});

test("what a try without an answer has saved isn't told as a colleague's and can be taken back, but what he saves after it is told", async () => {
  const { id } = await call("leads.create", { contactPersonName: "Meena", businessName: "Silk" });
  await goTo("Leads");
  await page.getByRole("row", { name: "Meena" }).click();
  await button("Edit").click();
  const name = page.getByRole("dialog").getByLabel("Business Name");
  await name.fill("Silk Palace");
  await loseAnswers("leads/update");
  await button("Save").click();
  await sees("Could not update lead");
  await loseAnswers("");
  await name.fill("Silk Palace & Sons");
  await button("Save").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  const isPalace = async () =>
    expect(await call("leads.get", { id })).toMatchObject({ businessName: "Silk Palace & Sons" });
  await isPalace();

  await button("Edit").click();
  await name.fill("Silk Bazaar");
  await loseAnswers("leads/update");
  await button("Save").click();
  await sees("Silk Bazaar");
  await loseAnswers("");
  await name.fill("Silk Palace & Sons");
  await button("Save").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await isPalace();

  await button("Edit").click();
  await name.fill("Silk Mahal");
  await loseAnswers("leads/update");
  await button("Save").click();
  await sees("Silk Mahal");
  await call("leads.update", { id, businessName: "Silk Road" });
  await sees("Silk Road");
  await loseAnswers("");
  await name.fill("Silk Mahal & Sons");
  await button("Save").click();
  await sees("A colleague has saved “Silk Road” here meanwhile. Save again to keep yours.");
});

test("whoever gives up what he typed to sign out can type his address at once", async () => {
  await page.keyboard.press("Control+k");
  await page.keyboard.type("Sign out");
  await page.keyboard.press("Enter");
  await button("Leave").click();
  const address = page.getByLabel("Work email");
  await expect.poll(() => address.evaluate((field) => field === document.activeElement)).toBe(true);
});
