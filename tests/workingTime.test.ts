import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Shift } from "@/contract/constants/settings";
import { startSignedIn } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await startTestServer();
const owner = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const bina = await server.hire(owner.user, "Employee", "Bina Shah");
const { page } = await startSignedIn(server, owner.email);
const { page: binaPage } = await startSignedIn(server, bina.email);

const button = (name: string) => page.getByRole("button", { name, exact: true });
async function openSettings(entry: string) {
  await page.getByRole("button", { name: "Account of" }).click();
  await page.getByRole("menuitem", { name: "Settings" }).click();
  await button(entry).click();
}
const getSetting = async (key: string) => (await owner.call("settings.list", {}))[key];

test("shifts need a unique name and times, and staff members see their own shift on the home screen", async () => {
  await openSettings("Business Hours");
  await button("Add Shift").click();
  await button("Save Shifts").click();
  await page.getByText("Every shift needs a name").waitFor();
  await page.getByLabel("Shift Name").nth(1).fill("general ");
  await button("Save Shifts").click();
  await page.getByText("Shift names must be unique").waitFor();
  await page.getByLabel("Shift Name").nth(1).fill("Night ");
  await page.getByLabel("Start").nth(1).fill("22:00");
  await page.getByLabel("End").nth(1).fill("");
  await button("Save Shifts").click();
  await page.getByText("End is required").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await page.getByLabel("End").nth(1).fill("06:00");
  await page.getByLabel("Start").first().fill("08:30");
  await button("Save Shifts").click();
  await page.getByText("Shifts saved").waitFor();
  expect(await getSetting("business_hours")).toMatchObject({ start: "08:30", end: "18:30" });

  const night = ((await getSetting("shifts")) as Shift[]).find(({ name }) => name === "Night")!;
  await owner.call("team.update", { id: bina.user.id, shift: night.id });
  await binaPage.getByText("Night Shift · 10:00 pm – 6:00 am").waitFor();
  await binaPage.getByText("of 8h").waitFor();
});

test("invalid minimum hours are refused, holidays are sorted by date, and the leave policy limits requests", async () => {
  await page.getByLabel("Require minimum timesheet hours").click();
  await page.getByLabel("Minimum hours per day").fill("0.25");
  await page.getByLabel("Require minimum timesheet hours").click();
  await button("Save Changes").nth(1).click();
  await page.getByText("Invalid hours").waitFor();
  const radius = page.getByLabel("Radius (meters)");
  await radius.fill("");
  expect(await radius.inputValue()).toBe("200");
  await page.keyboard.type("150");
  expect(await radius.inputValue()).toBe("150");
  // Switches that weren't saved are reset when the user returns to the page.
  const switchNames = ["Also treat Saturday as a week off", "Require minimum timesheet hours"];
  for (const name of switchNames) await page.getByLabel(name).click();
  await openSettings("Business Hours");
  for (const name of switchNames) expect(await page.getByLabel(name).isChecked()).toBe(false);

  await openSettings("Holiday List");
  for (const [date, name] of [
    ["2027-05-01", "Labour Day"],
    ["2027-03-26", " Good Friday"],
    ["2027-05-01", "May Day"],
  ]) {
    await button("+ Add Holiday").press("Enter");
    await page.getByLabel("Date").fill(date);
    await page.getByLabel("Holiday name").fill(name);
    await page.keyboard.press("Enter");
  }
  const rows = page.getByRole("main").getByRole("listitem");
  await expect.poll(() => rows.allInnerTexts()).toHaveLength(2);
  expect(await rows.first().innerText()).toContain("Good Friday\n\n26 Mar 2027 · Fri");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  await binaPage.getByRole("cell", { name: "Good Friday" }).waitFor();

  await openSettings("Leaves");
  await page.getByLabel("Casual Leave").fill("1.5");
  await page.getByLabel("Sick Leave").fill("");
  await button("Save Changes").click();
  await page.getByText("Leave policy saved").waitFor();
  expect(await getSetting("leave_policy")).toEqual({ casual: 1.5, sick: 0, earned: 15, lwp: 0 });
  expect(await findAccessibilityProblems(page)).toEqual([]);
  const leave = { leaveType: "casual", startDate: "2027-02-01", endDate: "2027-02-02", days: 2 } as const;
  await expect(bina.call("leave.create", leave)).rejects.toThrow(
    "You have 1.5 day(s) of casual leave left in 2027.",
  );
});

test("a conflict in the leave policy shows the other user's value, and takes over their other changes", async () => {
  await page.getByLabel("Casual Leave").fill("3");
  const colleaguesPolicy = { casual: 5, sick: 9, earned: 15, lwp: 0 };
  await owner.call("settings.set", { scope: "tenant", key: "leave_policy", value: colleaguesPolicy });
  await button("Save Changes").click();
  await page
    .getByText("A colleague has changed this to “5”. Save again to keep your value.")
    .first()
    .waitFor();
  expect(await getSetting("leave_policy")).toEqual(colleaguesPolicy);
  expect(await page.getByLabel("Sick Leave").inputValue()).toBe("9");
  await button("Save Changes").click();
  await expect.poll(() => getSetting("leave_policy")).toEqual({ ...colleaguesPolicy, casual: 3 });
});
