import { endUserSessions } from "@server/api/sessions";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import type { Input } from "@/contract/registry";
import { startSignedIn } from "./app";
import { createSecretarialActions } from "./secretarialActions";
import { signIn } from "./signIn";

const server = await startTestServer();
const firm = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const EQUITY = { secType: "Equity Shares", secClass: "Class A", fv: "10" };
const createAllotment = (allottee: string, number: string, from: number): Record<string, string> => ({
  allotType: "Rights",
  ...EQUITY,
  allottee,
  shareholderType: "HUF",
  shareholderRegistrationNo: "7",
  allotDate: "2024-01-01",
  folio: `00${number}`,
  certNo: number,
  qty: "5000",
  distFrom: String(from),
  distTo: String(from + 4999),
});
const { company } = await firm.call("secretarial.companies.import", {
  company: { name: "Silk House Private Limited", kind: "Private Limited", data: { small: "Yes" } },
  records: [
    { register: "classes", data: { name: "Class A", secType: "Equity Shares" } },
    { register: "allot", data: createAllotment("Ravi Kumar", "1", 1) },
    { register: "allot", data: createAllotment("Ravi Kumar HUF", "2", 5001) },
  ],
});
const addEntry = (register: Input<"secretarial.records.create">["register"], data: Record<string, string>) =>
  firm.call("secretarial.records.create", { companyId: company.id, register, data });
const { page } = await startSignedIn(server, firm.email);

const { dialog, button, field, waitForText, expectFieldValue, openRegister, selectOption, saveEntry } =
  createSecretarialActions(page);

test("correcting a shareholder's name keeps the folio, even if it briefly equals another shareholder's name", async () => {
  await button("Secretarial").click();
  await openRegister("Allotments");
  await page
    .getByRole("row", { name: /Ravi Kumar HUF HUF/ })
    .getByRole("button", { name: "Edit" })
    .click();
  await field("Name of allottee").press("End");
  for (const _letter of " HUF") await page.keyboard.press("Backspace");
  await page.keyboard.type(" (HUF)");
  await saveEntry("Save changes");
  await openRegister("Cap table");
  await page.getByRole("row", { name: /^002 Ravi Kumar \(HUF\) ≥10% 5,000/ }).waitFor();
});

test("two users who record sales at the same time don't give the same folio to two buyers", async () => {
  await openRegister("Transfers");
  await button("Add entry").click();
  await selectOption("Transferor", "Ravi Kumar");
  await selectOption("Transferee", "Others");
  await field("Name of transferee").fill("Zoya Khan");
  await selectOption("Type of shareholder", "Individual");
  await expectFieldValue("Transferee folio").toBe("003");
  await field("Number of securities").fill("500");
  await expectFieldValue("Distinctive no. from").toBe("1");

  const sale = { ...EQUITY, transferType: "Sale", approvalDate: "2024-02-01", qty: "500" };
  const seller = { transferor: "Ravi Kumar", folioFrom: "001", distFrom: "1", distTo: "500" };
  const buyer = { transferee: "Others", transfereeName: "Dev Shah", transfereeType: "Individual" };
  await addEntry("transfer", { ...sale, ...seller, ...buyer, folioTo: "003" });
  await expectFieldValue("Transferee folio").toBe("004");
  await expectFieldValue("Distinctive no. from").toBe("501");
  expect(await field("Name of transferee").inputValue()).toBe("Zoya Khan");

  await waitForText(
    "Not in the register of members yet. Still missing: Board approval of transfer, Type of securities",
  );
  await field("Transferee folio").fill("003");
  await waitForText(/^Folio 003 is already used for Dev Shah/);
  await field("Transferee folio").fill("004");
  await selectOption("Type of securities", "Equity Shares");
  await field("Board approval of transfer").fill("2024-02-01");
  await saveEntry("Add entry");
  await openRegister("Cap table");
  await page.getByRole("row", { name: /^004 Zoya Khan 500/ }).waitFor();
});

test("a renamed class of shares keeps a single column in the cap table", async () => {
  await openRegister("Classes");
  await page
    .getByRole("row", { name: /Class A/ })
    .getByRole("button", { name: "Edit" })
    .click();
  await field("Name of class").fill("Ordinary shares");
  await saveEntry("Save changes");
  await openRegister("Cap table");
  await page.getByRole("columnheader", { name: "Ordinary shares" }).waitFor();
  expect(await page.getByRole("columnheader", { name: "Class A" }).count()).toBe(0);

  // Another user renames the class while this user is entering an allotment.
  await openRegister("Allotments");
  await button("Add entry").click();
  await selectOption("Type of securities", "Equity Shares");
  await expectFieldValue("Class of securities").toBe("Ordinary shares");
  const { items } = await firm.call("secretarial.records.list", { companyId: company.id });
  const { id, version, data } = items.find(({ register }) => register === "classes")!;
  await firm.call("secretarial.records.update", { id, version, data: { ...data, name: "Equity" } });
  await expectFieldValue("Class of securities").toBe("Equity");
  await field("Class of securities").fill("");
  await field("Class of securities").pressSequentially("equity, new");
  await expectFieldValue("Class of securities").toBe("equity, new");
  await button("Cancel").click();
});

test("a certificate that was split has no shares left for a transfer", async () => {
  const parts = { resultCount: "2", rc1No: "3", rc1Qty: "2000", rc2No: "4", rc2Qty: "3000" };
  await addEntry("certev", { eventType: "Split", date: "2024-03-01", fromCert: "2", ...parts });
  await openRegister("Share certificates");
  await page.getByRole("row", { name: /Split into 2 Cancelled/ }).waitFor();
  await openRegister("Transfers");
  await button("Add entry").click();
  // While "19" is being typed, the field contains "1" for a moment, which is an existing certificate.
  await field("Certificate no. of shares transferred").pressSequentially("19");
  await waitForText("Certificate no. 19 is not in the Share Certificates register.");
  expect(await field("Number of securities").inputValue()).toBe("");
  await field("Certificate no. of shares transferred").fill("2");
  await waitForText("Certificate 2 had no shares left, because other entries had already used them.");
  expect(await field("Number of securities").inputValue()).toBe("");
  await button("Cancel").click();
});

test("correcting the certificate number clears the values that it had filled in, also after another user's change", async () => {
  const { id, version, data } = await addEntry("transfer", { transferType: "Gift" });
  await openRegister("Transfers");
  await page.getByRole("row", { name: /Gift/ }).getByRole("button", { name: "Edit" }).click();
  await field("Certificate no. of shares transferred").fill("1");
  await expectFieldValue("Number of securities").toBe("5000");
  await selectOption("Whether new certificate is issued upon share transfer?", "No");
  await field("Consideration per security (₹)").fill("5");
  const theirs = { ...data, consid: "7", approvalDate: "2024-04-01" };
  await firm.call("secretarial.records.update", { id, version, data: theirs });
  await dialog.getByRole("button", { name: "Save changes" }).click();
  await waitForText("A colleague has changed this to “7”. Save again to keep your value.");
  await field("Certificate no. of shares transferred").fill("19");
  await expectFieldValue("Number of securities").toBe("");
  expect(await field("Consideration per security (₹)").inputValue()).toBe("5");
  expect(await field("Board approval of transfer").inputValue()).toBe("2024-04-01");
  await button("Cancel").click();
});

test("equity and preference shares without a class have separate columns", async () => {
  for (const kind of ["Equity", "Preference"]) {
    for (const secClass of [kind, ""]) {
      await addEntry("allot", {
        ...createAllotment("Ravi Kumar", "1", 1),
        secType: `${kind} Shares`,
        secClass,
      });
    }
  }
  await openRegister("Cap table");
  const noClassHeaders = page.getByRole("columnheader", { name: "No class" });
  await expect.poll(() => noClassHeaders.count()).toBe(2);
});

test("after signing in again, an unsaved entry still updates the values that were filled in automatically", async () => {
  const { call } = await server.hire(firm.user, "Admin", "Bina Shah");
  const takeFolio = (folio: string) =>
    call("secretarial.records.create", {
      companyId: company.id,
      register: "allot",
      data: { ...createAllotment(`Holder ${folio}`, "9", 1), folio },
    });
  await openRegister("Allotments");
  await button("Add entry").click();
  await field("Certificate no.").fill("77");
  await field("Name of allottee").fill("Neha Rao");
  await expectFieldValue("Folio no.").toBe("005");
  endUserSessions(server.context, firm.user.id);
  await page.getByText("You were signed out").first().waitFor();
  await takeFolio("005");
  await signIn(page, server, firm.email);
  await button("Add entry").click();
  await expectFieldValue("Folio no.").toBe("006");
  await takeFolio("006");
  await expectFieldValue("Folio no.").toBe("007");
  expect(await field("Certificate no.").inputValue()).toBe("77");

  await field("Name of allottee").fill("Ravi Kumar");
  await saveEntry();
  const { items } = await call("secretarial.records.list", { companyId: company.id });
  const added = items.find(({ data }) => data.certNo === "77");
  expect(added?.data).toMatchObject({ allottee: "Ravi Kumar", folio: "001" });
});

test("an entry that was saved for an upload keeps its folio when another user adds an entry", async () => {
  await openRegister("Allotments");
  await button("Add entry").click();
  await field("Name of allottee").fill("Meera Iyer");
  const folio = await field("Folio no.").inputValue();
  const chooser = page.waitForEvent("filechooser");
  await button("Upload Board resolution (approval)").click();
  await chooser;
  const { call } = await server.hire(firm.user, "Admin", "Tara Sen");
  const data = { ...createAllotment("Farah Khan", "9", 1), folio: "099" };
  await call("secretarial.records.create", { companyId: company.id, register: "allot", data });
  await waitForText("Farah Khan");
  await field("Money received on").fill("2024-01-05");
  expect(await field("Folio no.").inputValue()).toBe(folio);
});
