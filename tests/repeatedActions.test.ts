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
const waitForText = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const openModule = (module: string) =>
  page.getByRole("navigation", { name: "Workspace" }).getByText(module, { exact: true }).click();
const countInvoices = async () => (await call("invoices.list", {})).items.length;
const getTodaysAttendance = async () => {
  const date = server.context.clock.attendanceDay();
  return (await call("attendance.list", { id: user.id, from: date, to: date })).items[0];
};

/** The second click comes after the first one has had its effect. By then, another button may be in the same place. */
async function doubleClick(control: Locator, waitForEffect: () => Promise<void>) {
  const { x, y, width, height } = (await control.boundingBox())!;
  await page.mouse.click(x + width / 2, y + height / 2);
  await waitForEffect();
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
}

/**
 * The server still carries out requests whose URL contains `urlPart`, but the app no longer receives their answers. An
 * empty text ends this.
 */
const loseAnswers = (urlPart: string, maxCount = 1000) =>
  electron.evaluate(
    (_, [urlPart, maxCount]) =>
      Object.assign(process.env, { LOST_ANSWERS: urlPart, REMAINING_LOSSES: maxCount }),
    [urlPart, String(maxCount)],
  );
await electron.evaluate(({ net }) => {
  const { fetch } = net;
  net.fetch = async (address, request) => {
    const answer = await fetch.call(net, address, request);
    const urlPart = process.env.LOST_ANSWERS;
    const remainingLosses = Number(process.env.REMAINING_LOSSES);
    if (!urlPart || !String(address).includes(urlPart) || remainingLosses === 0) return answer;
    process.env.REMAINING_LOSSES = String(remainingLosses - 1);
    throw new Error("The connection was cut.");
  };
});

test("the second click of a double click works if the first one only closed a list", async () => {
  await openModule("Task");
  await button("Add task").click();
  const selectOption = async (label: string, name: string, role: "option" | "checkbox") => {
    await page.getByRole("dialog").getByText(label).click();
    await page.getByRole(role, { name }).last().click();
  };
  await selectOption("Select client", "Silk House", "option");
  await page.getByLabel("Task Name").fill("Audit");
  await page.getByLabel("Start Date").fill("2027-01-04");
  await selectOption("Select assignees", "Asha", "checkbox");
  const { x, y } = (await page.getByText("Submit", { exact: true }).boundingBox())!;
  await page.mouse.click(x + 5, y + 5);
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  await page.getByRole("dialog").waitFor({ state: "detached" });
  expect((await call("tasks.list", {})).items.filter(({ name }) => name === "Audit")).toHaveLength(1);
});

test("the second click of a double click works if the button was still loading at the first one", async () => {
  const { id } = await client("Cotton House");
  for (const owner of [clientId, id])
    await call("clientContacts.create", { clientId: owner, firstName: "Meena" });
  const openContacts = async (name: string) => {
    await openModule("Clients");
    await page.getByRole("row", { name }).click();
    await page.getByRole("tab", { name: "Contacts", exact: true }).click();
  };
  await openContacts("Silk House");
  const { x, y } = (await button("Edit contact").boundingBox())!;
  const loadContacts = await electron.evaluateHandle(({ net }) => {
    const { fetch } = net;
    let loadContacts = () => {};
    const whenReleased = new Promise<void>((resolve) => {
      loadContacts = resolve;
    });
    net.fetch = async (address, request) => {
      if (String(address).includes("client-contacts")) await whenReleased;
      return fetch.call(net, address, request);
    };
    return loadContacts;
  });
  await openContacts("Cotton House");
  await waitForText("Loading contacts…");
  await page.mouse.click(x + 5, y + 5);
  await loadContacts.evaluate((loadContacts) => loadContacts());
  await button("Edit contact").waitFor();
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  await page.getByRole("dialog").getByRole("button", { name: "Cancel" }).click();
});

test("a double click on the bell opens the notifications, and a later click closes them", async () => {
  const notifications = page.getByRole("dialog", { name: "Notifications" });
  await button("Notifications").dblclick();
  await page.waitForTimeout(600);
  expect(await notifications.count()).toBe(1);
  await button("Notifications").click();
  await notifications.waitFor({ state: "detached" });
});

test("a double click issues only one invoice, and so does a key that is held down", async () => {
  await openModule("Invoices");
  await page.getByRole("tab", { name: "Recurring Invoice" }).click();
  await doubleClick(button("Generate Now"), () => waitForText("Generated INV-26-27-0001"));
  await button("Generate Now").focus();
  for (let repeat = 0; repeat < 30; repeat += 1) {
    await page.keyboard.down("Enter");
    await page.waitForTimeout(30);
  }
  await page.keyboard.up("Enter");
  await waitForText("Generated INV-26-27-0002");
  expect(await countInvoices()).toBe(2);
});

test("after a double click, the timer still runs, and the user is still punched in", async () => {
  await openModule("Task");
  await page.getByRole("tab", { name: "Task List" }).click();
  await page.getByRole("row", { name: "Reply to notice" }).click();
  await doubleClick(button("Start Timer"), () => button(/^Stop Timer/).waitFor());
  await openModule("Home");
  await doubleClick(button("Punch In"), () => button("Punch Out").waitFor());
  await page.waitForTimeout(300);
  expect((await call("timesheet.getActiveTimer", { taskId })).timer).not.toBeNull();
  expect(await getTodaysAttendance()).toMatchObject({ clockOut: null });
});

test("pressing a key twice stops the timer without starting it again, and removes only one department", async () => {
  // On a busy machine, the second key press may come too late to count as a repeated one.
  await page.evaluate(() => {
    Object.defineProperty(KeyboardEvent.prototype, "timeStamp", { value: 0, configurable: true });
  });
  await openModule("Task");
  await page.getByRole("row", { name: "Reply to notice" }).click();
  // A key that is held down counts as one key press.
  await button(/^Stop Timer/).focus();
  for (const _keyDown of ["first", "repeated"]) await page.keyboard.down("Space");
  await page.keyboard.up("Space");
  await expect.poll(() => button("Start Timer").isEnabled()).toBe(true);
  // While the timer is being stopped, its button is disabled and has lost the focus.
  await page.evaluate(() => (document.activeElement as HTMLElement).blur());
  await page.keyboard.press("Space");
  await button("Start Timer").press("Space");
  await page.waitForTimeout(300);
  expect((await call("timesheet.getActiveTimer", { taskId })).timer).toBeNull();
  await button("Start Timer").press("Enter");
  await button(/^Stop Timer/).waitFor();

  // After the first key press, the next department's button has the focus.
  await page.getByRole("button", { name: "Account of" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await button("Departments").click();
  await button("Remove Audit").press("Space");
  await page.keyboard.press("Space");
  await page.waitForTimeout(300);
  expect((await call("settings.list", {})).departments).toEqual(["Compliance", "Direct Tax", "Accounts"]);
  await page.evaluate(() => Reflect.deleteProperty(KeyboardEvent.prototype, "timeStamp"));
});

test("after the server refused to start the timer, the button still shows a timer that is started elsewhere", async () => {
  const { id } = await call("tasks.create", { clientId, name: "Stock audit", startDate: "2027-01-04" });
  await openModule("Task");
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
  await waitForText("Not now.");
  await call("timesheet.startTimer", { taskId: id });
  await button(/^Stop Timer/).waitFor();
  await openModule("Home");
});

test("a punch whose answer got lost is saved once, and the next click doesn't undo it", async () => {
  await loseAnswers("clock-out");
  await button("Punch Out").click();
  await waitForText("Punched out");
  expect(await getTodaysAttendance()).toMatchObject({ clockOut: expect.any(String) });

  server.advanceClock(DAY);
  await page.clock.setFixedTime(server.context.clock.now());
  await button("Punch In").waitFor();
  await loseAnswers("/v1/");
  await button("Punch In").click();
  await waitForText("Could not update attendance");
  await loseAnswers("");
  // When the window gets the focus, the renderer loads the attendance again and shows the working time.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await page.getByText(/^0\dh 0\dm$/).waitFor();
  await button("Punch In").click();
  await waitForText("Punched in");
  await button("Punch Out").waitFor();
  expect(await getTodaysAttendance()).toMatchObject({ clockIn: expect.any(String), clockOut: null });
});

const recordPayment = (amount: number) =>
  call("payments.record", {
    billingOrgId,
    clientId,
    amount,
    method: "UPI",
    paymentDate: server.context.clock.today(),
    allocations: [],
  });

test("if an answer gets lost once, the app repeats the request, and one click deletes only one receipt", async () => {
  await recordPayment(100);
  await recordPayment(200);
  await openModule("Invoices");
  await page.getByRole("tab", { name: /^Receipt/ }).click();
  await loseAnswers("payments/delete", 1);
  await button(/^Delete receipt/)
    .first()
    .click();
  await waitForText("Receipt deleted");
  expect((await call("payments.list", {})).items).toHaveLength(1);
});

test("a deletion without an answer counts as successful if the receipt no longer exists", async () => {
  const deleteButton = button(/^Delete receipt/);
  await page.getByText("Receipt deleted").waitFor({ state: "detached" });
  await loseAnswers("payments/delete");
  await deleteButton.click();
  await waitForText("Receipt deleted");

  // While no answers arrive at all, the app can't find out whether the receipt was deleted.
  await recordPayment(300);
  await deleteButton.waitFor();
  await loseAnswers("/v1/");
  await deleteButton.click();
  await waitForText("Could not delete receipt");
  await loseAnswers("");
});

test("approving a request without an answer counts as successful if it has been approved", async () => {
  const bina = await server.hire(user, "Employee", "Bina Shah");
  const today = server.context.clock.today();
  await bina.call("leave.create", { startDate: today, endDate: today, days: 1, leaveType: "lwp" });
  await bina.call("reimbursement.create", { category: "Travel", expenseDate: today, amount: 320 });
  await loseAnswers("/approve");
  await button("Action Center").click();
  for (const [tab, message] of [
    ["Leave Approvals", "Leave request decided"],
    ["Reimbursement", "Reimbursement decided"],
  ]) {
    await page.getByRole("tab", { name: tab }).click();
    await button("Approve").click();
    await waitForText(message);
  }
  await loseAnswers("");
});

test("completing a to-do without an answer counts as successful if it has been completed", async () => {
  for (const title of ["Call the bank", "Call the registrar"]) await call("todos.create", { title });
  await loseAnswers("/todos/complete");
  await button("To-Do").click();
  await page.getByRole("checkbox").first().click();
  await waitForText("To-do completed");
  await loseAnswers("");
});

test("notes are shown as saved if only one answer got lost", async () => {
  await openModule("Home");
  await page.getByRole("tab", { name: "Notes", exact: true }).click();
  const notes = page.getByPlaceholder("Start typing your notes…");
  await notes.waitFor();
  await loseAnswers("/v1/notes", 1);
  await notes.fill("Call the bank");
  await waitForText("All changes saved");
  expect(await page.getByText("Could not save notes").count()).toBe(0);
});

test("a switch that is pressed again while it is being saved ends up in its latest position", async () => {
  const registration = { name: "GST Registration", category: "GST", frequency: "-" } as const;
  await call("services.create", { ...registration, isRecurring: false });
  await openModule("Clients");
  await page.getByRole("row", { name: "Silk House" }).click();
  await page.getByRole("tab", { name: "Services", exact: true }).click();
  await page.getByRole("tab", { name: "All", exact: true }).click();
  await loseAnswers("/toggle", 1);
  await page.getByRole("switch").press("Space");
  await page.getByRole("switch").press("Space");
  await expect.poll(() => electron.evaluate(() => process.env.REMAINING_LOSSES)).toBe("0");
  const isEnabled = async () => (await call("clientServiceEnrollments.list", { clientId })).items[0].enabled;
  await expect.poll(isEnabled).toBe(false);
});

test("an invoice line that is corrected after an answer got lost is stored once, with the corrected price", async () => {
  await openModule("Invoices");
  await page.getByRole("tab", { name: "Recurring Invoice" }).click();
  await page.getByRole("row", { name: "Silk House" }).click();
  await button("Add Line").click();
  await page.getByLabel("Description of line 2").fill("Filing fee");
  await page.getByLabel("Price of line 2").fill("600");
  await loseAnswers("templates/update");
  await button("Save Template").click();
  const errorToast = page.getByText("Could not save recurring invoice template");
  await errorToast.waitFor();
  await button("Dismiss").last().click();
  await loseAnswers("");
  // The second attempt doesn't reach the server. The line from the first one still counts as the user's own change.
  await server.restart(async () => {
    await page.getByLabel("Price of line 2").fill("625");
    await button("Save Template").click();
    await errorToast.waitFor();
  });
  await page.getByLabel("Price of line 2").fill("650");
  await button("Save Template").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  const getPrices = async () =>
    (await call("recurringInvoiceTemplates.list", {})).items[0].lineItemsTemplate.map(({ price }) => price);
  expect(await getPrices()).toEqual([1000, 650]);

  // After an attempt without an answer, entering the original price again counts as a change.
  await page.getByRole("row", { name: "Silk House" }).click();
  await page.getByLabel("Price of line 2").fill("900");
  await loseAnswers("templates/update");
  await button("Save Template").click();
  await errorToast.waitFor();
  await loseAnswers("");
  await page.getByLabel("Price of line 2").fill("650");
  await button("Save Template").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  expect(await getPrices()).toEqual([1000, 650]);
});

test("the original value of a register entry can be restored after an answer got lost", async () => {
  const { id: companyId } = await call("secretarial.companies.create", {
    name: "Silk House Private Limited",
    kind: "Private Limited",
  });
  const data = { event: "Creation", chargeId: "C-1", amount: "40000" };
  await call("secretarial.records.create", { companyId, register: "charges", data });
  await openModule("Secretarial");
  await page.getByRole("navigation", { name: "Registers" }).getByRole("button", { name: "Charges" }).click();
  await button("Edit").click();
  const amount = page.getByRole("dialog").getByLabel("Amount secured (₹)");
  await amount.fill("99000");
  await loseAnswers("records/update");
  await button("Save changes").click();
  await waitForText("Could not save entry");
  await loseAnswers("");
  await page.getByRole("row", { name: "99,000", includeHidden: true }).waitFor();
  await amount.fill("40000");
  await button("Save changes").click();
  await page.getByRole("row", { name: "40,000" }).waitFor();
});

const openAccountMenuItem = async (item: string) => {
  await page.getByRole("button", { name: "Account of" }).click();
  await page.getByRole("menuitem", { name: item }).click();
};

test("a middle name isn't doubled when it is saved again after an answer got lost", async () => {
  await openAccountMenuItem("My Profile");
  await button("Edit").click();
  // The server stores the whole name as one text, and returns "Devi Rao" as the last name.
  await page.getByLabel("First Name").fill("Asha Devi");
  for (let step = 1; step < 4; step++) await button("Next").press("Enter");
  await loseAnswers("team/update");
  await button("Save Changes").click();
  await waitForText("Could not save changes");
  await loseAnswers("");
  await button("Save Changes").click();
  await waitForText("Employee updated");
  expect(await call("team.me", {})).toMatchObject({ firstName: "Asha", lastName: "Devi Rao" });
});

test("the original name of a shift can be restored after an answer got lost", async () => {
  await openAccountMenuItem("Settings");
  await button("Business Hours").click();
  const shift = page.getByLabel("Shift Name");
  const name = await shift.inputValue();
  await shift.fill("Early");
  await loseAnswers("v1/settings");
  await button("Save Shifts").click();
  await waitForText("Could not save shifts");
  await loseAnswers("");
  await shift.fill(name);
  await button("Save Shifts").click();
  await waitForText("Shifts saved");
  expect((await call("settings.list", {})).shifts).toMatchObject([{ name }]);
});

test("the original task of logged time can be restored after an answer got lost", async () => {
  const times = { date: "2027-01-04", startTime: "09:00", endTime: "10:00" };
  await call("timesheet.create", { ...times, logType: "task_linked", taskId });
  await openModule("Home");
  await page.getByRole("tab", { name: "Attendance" }).click();
  await page.getByRole("tab", { name: "Timesheet" }).click();
  await button("Edit timesheet entry 09:00–10:00").click();
  const selectLogType = async (type: string) => {
    await page.getByLabel("Timesheet Log Type").click();
    await page.getByRole("option", { name: type, exact: true }).click();
  };
  await selectLogType("Non Task Linked Time");
  await page.getByRole("dialog").getByLabel("Name").fill("Training");
  await loseAnswers("logs/update");
  await button("Save Changes").click();
  await waitForText("Could not update entry");
  await loseAnswers("");
  await selectLogType("Task Linked Time");
  await button("Save Changes").click();
  await waitForText("Timesheet entry updated");
  const { items } = await call("timesheet.list", { from: times.date, to: times.date });
  expect(items).toMatchObject([{ taskId, name: "Reply to notice" }]);
});

test("after an answer got lost, the user's own saved value causes no conflict, but another user's change does", async () => {
  const { id } = await call("leads.create", { contactPersonName: "Meena", businessName: "Silk" });
  await openModule("Leads");
  await page.getByRole("row", { name: "Meena" }).click();
  await button("Edit").click();
  const name = page.getByRole("dialog").getByLabel("Business Name");
  const errorToast = page.getByText("Could not update lead");
  const saveWithoutAnswer = async () => {
    await errorToast.waitFor({ state: "detached" });
    await loseAnswers("leads/update");
    await button("Save").click();
    // A live event may show the new name earlier, while the app could still receive the answer.
    await errorToast.waitFor();
    await loseAnswers("");
  };
  await name.fill("Silk Palace");
  await saveWithoutAnswer();
  await name.fill("Silk Palace & Sons");
  await button("Save").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  const expectPalace = async () =>
    expect(await call("leads.get", { id })).toMatchObject({ businessName: "Silk Palace & Sons" });
  await expectPalace();

  await button("Edit").click();
  await name.fill("Silk Bazaar");
  await saveWithoutAnswer();
  await waitForText("Silk Bazaar");
  await name.fill("Silk Palace & Sons");
  await button("Save").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await expectPalace();

  await button("Edit").click();
  await name.fill("Silk Mahal");
  await saveWithoutAnswer();
  await waitForText("Silk Mahal");
  await call("leads.update", { id, businessName: "Silk Road" });
  await waitForText("Silk Road");
  await name.fill("Silk Mahal & Sons");
  await button("Save").click();
  await waitForText("A colleague has changed this to “Silk Road”. Save again to keep your value.");
});

test("after a user discards unsaved text and signs out, the email field has the focus", async () => {
  await page.keyboard.press("Control+k");
  await page.keyboard.type("Sign out");
  await page.keyboard.press("Enter");
  await button("Leave").click();
  const emailField = page.getByLabel("Work email");
  await expect.poll(() => emailField.evaluate((field) => field === document.activeElement)).toBe(true);
});
