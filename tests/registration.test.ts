import { ADMINISTRATOR_EMAIL, startTestServer } from "@server/testing";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { startApp } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";
import { signIn } from "./signIn";

const FIRM = "Sharma Rao LLP";
const OWNER = "asha@sharmarao.example";

const server = await startTestServer({ codesInTenMinutes: 100 });
const env = { KAVLO_API_URL: server.address };
const [{ page: firmPage }, { page: administratorPage }] = await Promise.all([
  startApp({ env }),
  startApp({ env }),
]);
await firmPage.clock.install();

const clickButton = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();
const waitForText = (page: Page, text: string) => page.getByText(text).first().waitFor();

async function register() {
  await firmPage.getByLabel("Firm Name").fill(FIRM);
  await firmPage.getByLabel("Name", { exact: true }).fill("Asha Rao");
  await firmPage.getByLabel("Email").fill(OWNER);
  await clickButton(firmPage, "Verify email & continue");
  // The user requests another code, because the first one hasn't arrived.
  await waitForText(firmPage, "Resend available in 4");
  await firmPage.clock.runFor(45_000);
  await clickButton(firmPage, "Resend code");
  await waitForText(firmPage, "Resend available in 4");
  await firmPage.getByLabel("One-time code").fill(server.lastCode());
  await clickButton(firmPage, "Create Organization");
  await waitForText(firmPage, "Registration pending approval");
}

test("a firm that was rejected and deleted can register again, and can use the app once it is approved", async () => {
  await signIn(administratorPage, server, ADMINISTRATOR_EMAIL);
  await waitForText(administratorPage, "No firms in this status");
  await clickButton(firmPage, "Create Organization");
  await firmPage.getByLabel("Firm Name").waitFor();
  expect(await findAccessibilityProblems(firmPage)).toEqual([]);
  await register();
  expect(await findAccessibilityProblems(firmPage)).toEqual([]);

  const openTab = (name: string) => administratorPage.getByRole("tab", { name }).click();
  await openTab("All");
  await openTab("Pending");
  await waitForText(administratorPage, FIRM);
  expect(await findAccessibilityProblems(administratorPage)).toEqual([]);
  await clickButton(administratorPage, "Reject");
  await waitForText(administratorPage, "Firms (0)");
  await firmPage.clock.runFor(25_000);
  await waitForText(firmPage, "Registration was not approved");

  await openTab("Rejected");
  await clickButton(administratorPage, "Delete");
  await waitForText(administratorPage, `This permanently removes "${FIRM}"`);
  await administratorPage.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await waitForText(administratorPage, "That email can now register again.");
  await waitForText(firmPage, "You were signed out");
  await firmPage.getByLabel("Firm Name").waitFor();

  const { user } = await server.openFirm("Bhandari Associates", "meera@bhandari.example");
  const { server: records } = server.context.store;
  records.write("firms", { ...records.get("firms", user.tenantId!)!, status: "pending_approval" });
  await register();
  await openTab("Pending");
  await waitForText(administratorPage, "Firms (2)");
  // The second click of a double click must not approve the other firm, which has moved up.
  const { x, y } = (await administratorPage.getByRole("button", { name: "Approve" }).first().boundingBox())!;
  await administratorPage.mouse.click(x + 9, y + 9);
  await waitForText(administratorPage, "Firms (1)");
  await administratorPage.mouse.down({ clickCount: 2 });
  await administratorPage.mouse.up({ clickCount: 2 });
  await openTab("Approved");
  await waitForText(administratorPage, "Firms (1)");
  await firmPage.clock.runFor(25_000);
  await firmPage.getByRole("button", { name: "Asha Rao" }).waitFor();
});
