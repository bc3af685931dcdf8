import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();

test("a lookup returns the details from the GST database, shortened to fit into a client's fields", async () => {
  const { call, user } = await server.openFirm("Rao & Co.", "asha@rao.example");
  const gstin = "24AAKCA4821M1ZK";
  await expect(call("gstin.lookup", { gstin })).rejects.toThrow("isn't connected");
  const registration = {
    legalName: "Aarohan Textiles",
    status: "Cancelled ".repeat(9),
    address: { city: "Surat" },
  };
  server.context.externalServices.getGstDatabase = (firmId) =>
    firmId === user.tenantId
      ? async (requestedGstin) => (requestedGstin === gstin ? registration : undefined)
      : undefined;

  const details = await call("gstin.lookup", { gstin: ` ${gstin.toLowerCase()} ` });
  expect(details).toMatchObject({ gstin, legalName: "Aarohan Textiles", address: { city: "Surat" } });
  const client = { businessName: "Aarohan", legalName: "Aarohan", businessEntity: "Trust", gstin };
  await call("clients.create", { ...client, gstStatus: details.status, gstVerifiedAt: details.fetchedAt });
  await expect(call("gstin.lookup", { gstin: "22AAAAA0000A1Z5" })).rejects.toThrow("22AAAAA0000A1Z5");
});
