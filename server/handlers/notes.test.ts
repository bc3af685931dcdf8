import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Admin", "Bina Shah");

test("everybody has one document of his own, saved whole, of which only his windows hear", async () => {
  const [hers, others] = [
    await server.connectWindow(asha.accessToken),
    await server.connectWindow(bina.accessToken),
  ];
  const line = (id: string) => ({ id, type: "paragraph" as const, text: `Call ${id}` });
  expect(await asha.call("notes.get", {})).toEqual({ blocks: [] });
  await asha.call("notes.save", { blocks: [line("the bank"), line("the landlord")] });
  const saved = await asha.call("notes.save", { blocks: [line("the bank")] });
  expect(await asha.call("notes.get", {})).toEqual(saved);
  expect(saved.blocks).toHaveLength(1);
  expect(await bina.call("notes.get", {})).toEqual({ blocks: [] });

  await expect.poll(() => hers.receivedEvents("data.changed")).toHaveLength(2);
  expect(others.receivedEvents("data.changed")).toEqual([]);
  hers.close();
  others.close();
});
