import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";

const server = await startTestServer();
const asha = await server.openFirm("Rao & Co.", "asha@rao.example");
const bina = await server.hire(asha.user, "Admin", "Bina Shah");

test("each user has their own notes, and only their own windows receive changes", async () => {
  const [ashasWindow, binasWindow] = [
    await server.connectWindow(asha.accessToken),
    await server.connectWindow(bina.accessToken),
  ];
  const createBlock = (id: string) => ({ id, type: "paragraph" as const, text: `Call ${id}` });
  expect(await asha.call("notes.get", {})).toEqual({ blocks: [] });
  await asha.call("notes.save", { blocks: [createBlock("the bank"), createBlock("the landlord")] });
  const saved = await asha.call("notes.save", { blocks: [createBlock("the bank")] });
  expect(await asha.call("notes.get", {})).toEqual(saved);
  expect(saved.blocks).toHaveLength(1);
  expect(await bina.call("notes.get", {})).toEqual({ blocks: [] });

  await expect.poll(() => ashasWindow.receivedEvents("data.changed")).toHaveLength(2);
  expect(binasWindow.receivedEvents("data.changed")).toEqual([]);
  ashasWindow.close();
  binasWindow.close();
});
