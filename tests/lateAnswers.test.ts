import { areas } from "@server/areas";
import type { Answer } from "@server/door/answers";
import { startTestServer } from "@server/testing";
import { expect, test } from "vitest";
import { startSignedIn } from "./app";

const server = await startTestServer();
const { call, email } = await server.openFirm("Rao & Partners", "asha@raopartners.example");
const { electron, page } = await startSignedIn(server, email);
const button = (name: string) => page.getByRole("button", { name, exact: true }).first();
const choose = async (label: string, option: string) => {
  await page.getByLabel(label).click();
  await page.getByRole("option", { name: option }).click();
};
const names = async () => (await call("clients.list", {})).items.map(({ businessName }) => businessName);

/** The server makes each new client at once, and answers when it is let. */
let answer = () => {};
const create = areas["clients.create"]! as Answer & { run: (request: unknown, input: unknown) => unknown };
areas["clients.create"] = {
  ...create,
  run: async (request: unknown, input: unknown) => {
    const client = create.run(request, input);
    await new Promise<void>((resolve) => {
      answer = resolve;
    });
    return client;
  },
} as Answer;
// The app waits for 15 seconds, and here for one.
await electron.evaluate(({ net }) => {
  const { fetch } = net;
  net.fetch = (address, request) => {
    const isNewClient = request?.method === "POST" && String(address).endsWith("/v1/clients");
    return fetch.call(
      net,
      address,
      isNewClient ? { ...request, signal: AbortSignal.timeout(1000) } : request,
    );
  };
});

test("a form whose answer came too late makes one record, however often and from where it is saved again", async () => {
  const clients = page.getByRole("navigation", { name: "Workspace" }).getByText("Clients", { exact: true });
  const tell = (text: string) => page.getByText(text).first().waitFor();
  const write = async (name: string) => {
    await clients.click();
    await button("Add client").click();
    await choose("Business Entity", "Trust");
    await choose("Place of Supply", "Gujarat");
    await page.getByLabel("Business Name").fill(name);
    await page.getByLabel("Legal Name").fill(name);
    await button("Save").click();
    await tell("Could not reach the server.");
    await button("Dismiss").click();
  };
  await write("Silk House");
  expect(await names()).toEqual(["Silk House"]);
  await clients.click();
  await button("Add client").click();
  await button("Save").click();
  answer();
  await tell("Silk House was added as");
  expect(await names()).toEqual(["Silk House"]);

  // Corrected meanwhile, it would be a second one.
  await write("Asha Trader");
  await page.getByLabel("Business Name").fill("Asha Traders");
  answer();
  await button("Save").click();
  await tell("Your first try did get through");
  expect(await names()).toEqual(["Asha Trader", "Silk House"]);
});
