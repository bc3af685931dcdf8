import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer({ accessTokenSeconds: 7 * 24 * 60 * 60 });
const { call, client } = await server.openFirm("Rao & Co.", "asha@rao.example");
const { id: clientId } = await client("Silk House");
const certificate = {
  clientId,
  dscType: "Client DSC",
  displayId: "DSC-1044",
  holderName: "Rekha Solanki",
  dscClass: "Class 3",
} as const;
const license = { clientId, licenseName: "Trade license" };

test("DSCs and licenses are sorted by expiry date, and their status changes as time passes", async () => {
  for (const expiryDate of ["2027-02-04", "2027-01-04", "2027-02-05"]) {
    await call("dsc.create", { ...certificate, expiryDate });
    await call("licenses.create", { ...license, expiryDate });
  }
  const listStatuses = async () => {
    const lists = [(await call("dsc.list", {})).items, (await call("licenses.list", {})).items];
    return lists.map((items) => items.map(({ status }) => status).join(", "));
  };
  expect(await listStatuses()).toEqual(Array(2).fill("Expired, Expiring soon, Active"));
  server.advanceClock(24 * 60 * 60);
  expect(await listStatuses()).toEqual(Array(2).fill("Expired, Expiring soon, Expiring soon"));
});

test("invalid dates and an expiry before the issue date are refused, and optional fields can be cleared", async () => {
  for (const expiryDate of ["", "soon", "2027-02-30"]) {
    await expect(call("dsc.create", { ...certificate, expiryDate })).rejects.toThrow("validation_failed");
    await expect(call("licenses.create", { ...license, expiryDate })).rejects.toThrow("validation_failed");
  }
  const dates = { issuedDate: "2026-01-01", expiryDate: "2028-01-01" };
  const { id } = await call("licenses.create", { ...license, ...dates, registrationNo: "TL/1", url: "a" });
  await expect(call("licenses.update", { id, expiryDate: "" })).rejects.toThrow("validation_failed");
  for (const change of [{ issuedDate: "2028-01-02" }, { expiryDate: "2025-12-31" }]) {
    await expect(call("licenses.update", { id, ...change })).rejects.toThrow(
      "The end date can't be before the start date",
    );
    await expect(call("dsc.create", { ...certificate, ...dates, ...change })).rejects.toThrow(
      "The end date can't be before the start date",
    );
  }
  const cleared = await call("licenses.update", { id, issuedDate: null, registrationNo: null, url: null });
  for (const field of ["issuedDate", "registrationNo", "url"]) expect(cleared).not.toHaveProperty(field);

  const dsc = await call("dsc.create", { ...certificate, ...dates, password: "4711" });
  const revealPassword = async () => (await call("dsc.revealPassword", { id: dsc.id })).password;
  await call("dsc.update", { id: dsc.id, location: "Safe" });
  expect(await revealPassword()).toBe("4711");
  expect((await call("dsc.update", { id: dsc.id, password: null })).hasPassword).toBe(false);
  expect(await revealPassword()).toBeNull();
  const log = await call("auditLog.list", { entityType: "dsc", entityId: dsc.id, limit: 100 });
  expect(log.items.map(({ summary }) => summary)).toEqual([
    "changed the password of the DSC of Rekha Solanki",
    "revealed the password of the DSC of Rekha Solanki",
    "changed the DSC Rekha Solanki of Silk House",
    "added the DSC Rekha Solanki to Silk House",
  ]);
});
