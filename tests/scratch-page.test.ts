import { startTestServer } from "@server/testing";
import { afterAll, test } from "vitest";
import { endApps, startApp } from "./app";

afterAll(endApps);
test("shots", async () => {
  const server = await startTestServer();
  const { call } = await server.openFirm("Iyer Qureshi & Co.", "ravi@iyerqureshi.example");
  const client = await call("clients.create", { businessName: "Aarohan Textiles Private Limited", legalName: "Aarohan Textiles Private Limited", businessEntity: "Private Limited Company", contactName: "Vikram Desai", mobile: "98250 41187", email: "accounts@aarohan.example", city: "Surat", state: "Gujarat", gstin: "24AAKCA4821M1ZK", gstStatus: "Active", gstVerifiedAt: "2026-12-14T10:42:00.000Z", pan: "AAKCA4821M", dobDoi: "2011-02-09" } as never);
  const { page } = await startApp({ env: { KAVLO_API_URL: server.address } });
  page.on("console", (m) => console.log("PAGE", m.type(), m.text()));
  page.on("pageerror", (m) => console.log("PAGEERR", m.message));
  const ask = (op: string, payload: object) => page.evaluate(([op, payload]) => window.api.rpc(op as never, payload as never), [op, payload] as const) as Promise<any>;
  const r = await ask("auth.requestOtp", { identifierKind: "email", identifier: "ravi@iyerqureshi.example" });
  await ask("auth.verifyOtp", { challengeId: r.data.challengeId, code: server.lastCode(), trustDevice: true });
  await page.evaluate((clientId) => {
    const home = { id: "home", title: "Home", view: { kind: "home" }, closable: false };
    const tab = { id: `clientDetail:${clientId}`, title: "Aarohan Textiles Private Limited", view: { kind: "clientDetail", clientId }, closable: true, openerId: "home" };
    sessionStorage.setItem("kavlo.shell.tabs", JSON.stringify({ tabs: [home, tab], activeTabId: tab.id, focusHistory: ["home", tab.id], tabState: {} }));
  }, client.id);
  await page.reload();
  await page.waitForTimeout(1200);
  const shot = (n: string) => page.screenshot({ path: `/tmp/cp-shots/${n}.png` });
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  for (const [w, h] of [[1600, 1000], [960, 560]]) {
    await page.setViewportSize({ width: w, height: h });
    await page.getByRole("tab", { name: "Master" }).click();
    await page.waitForTimeout(200);
    await shot(`master-${w}`);
    await button("Edit").nth(1).click();
    await page.waitForTimeout(300);
    await shot(`business-${w}`);
    await button("Cancel").click();
    await button("Update GSTIN").click();
    await page.waitForTimeout(300);
    await shot(`gst-${w}`);
    await button("Cancel").click();
    await button("Edit").last().click();
    await page.waitForTimeout(300);
    await shot(`other-${w}`);
    await button("Cancel").click();
    await page.getByRole("tab", { name: "Contacts" }).click();
    await page.waitForTimeout(300);
    await shot(`contacts-${w}`);
    await button("+ Add contact").click();
    await page.waitForTimeout(300);
    await shot(`contact-${w}`);
    await button("Cancel").click();
    await page.getByRole("tab", { name: "Assignee" }).first().click();
    await page.waitForTimeout(300);
    await shot(`assignee-${w}`);
  }
  await server.stop();
});
