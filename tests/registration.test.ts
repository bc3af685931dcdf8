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
const [{ page: firm }, { page: administrator }] = await Promise.all([startApp({ env }), startApp({ env })]);
await firm.clock.install();

const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();
const reads = (page: Page, text: string) => page.getByText(text).first().waitFor();

async function register() {
  await firm.getByLabel("Firm Name").fill(FIRM);
  await firm.getByLabel("Name", { exact: true }).fill("Asha Rao");
  await firm.getByLabel("Email").fill(OWNER);
  await press(firm, "Verify email & continue");
  // The first code got lost.
  await reads(firm, "Resend available in 4");
  await firm.clock.runFor(45_000);
  await press(firm, "Resend code");
  await reads(firm, "Resend available in 4");
  await firm.getByLabel("One-time code").fill(server.lastCode());
  await press(firm, "Create Organization");
  await reads(firm, "Registration pending approval");
}

test("a firm registers, is rejected, deleted, registers again, and opens once it is approved", async () => {
  await signIn(administrator, server, ADMINISTRATOR_EMAIL);
  await reads(administrator, "No firms in this status");
  await press(firm, "Create Organization");
  await firm.getByLabel("Firm Name").waitFor();
  expect(await findAccessibilityProblems(firm)).toEqual([]);
  await register();
  expect(await findAccessibilityProblems(firm)).toEqual([]);

  const tab = (name: string) => administrator.getByRole("tab", { name }).click();
  await tab("All");
  await tab("Pending");
  await reads(administrator, FIRM);
  expect(await findAccessibilityProblems(administrator)).toEqual([]);
  await press(administrator, "Reject");
  await reads(administrator, "Firms (0)");
  await firm.clock.runFor(25_000);
  await reads(firm, "Registration was not approved");

  await tab("Rejected");
  await press(administrator, "Delete");
  await reads(administrator, `This permanently removes "${FIRM}"`);
  await administrator.getByRole("alertdialog").getByRole("button", { name: "Delete" }).click();
  await reads(administrator, "That email can now register again.");
  await reads(firm, "You were signed out");
  await firm.getByLabel("Firm Name").waitFor();

  const { user } = await server.openFirm("Bhandari Associates", "meera@bhandari.example");
  const { server: records } = server.context.store;
  records.write("firms", { ...records.get("firms", user.tenantId!)!, status: "pending_approval" });
  await register();
  await tab("Pending");
  await reads(administrator, "Firms (2)");
  // By the second click of a double click the other firm has moved up.
  const { x, y } = (await administrator.getByRole("button", { name: "Approve" }).first().boundingBox())!;
  await administrator.mouse.click(x + 9, y + 9);
  await reads(administrator, "Firms (1)");
  await administrator.mouse.down({ clickCount: 2 });
  await administrator.mouse.up({ clickCount: 2 });
  await tab("Approved");
  await reads(administrator, "Firms (1)");
  await firm.clock.runFor(25_000);
  await firm.getByRole("button", { name: "Asha Rao" }).waitFor();
});
