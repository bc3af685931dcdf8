import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { postKavloNotice } from "@server/business/messages";
import { startTestServer } from "@server/testing";
import type { ElectronStandIn } from "@stand-in/standIn";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { newDataFolder, startApp } from "./app";
import { findBarriers } from "./findBarriers";
import { signIn } from "./signIn";

const server = await startTestServer();
const owner = await server.openFirm("Iyer Qureshi & Co.", "asha@iyer.example");
const nisha = await server.hire(owner.user, "Employee", "Nisha Kulkarni");

async function openChat(email: string) {
  const app = await startApp({
    env: { KAVLO_API_URL: server.address },
    switches: ["--use-fake-device-for-media-stream"],
  });
  await signIn(app.page, server, email);
  return app;
}
const asha = await openChat(owner.email);
const other = await openChat(nisha.email);

const chatButton = (page: Page) => page.getByRole("navigation", { name: "Apps" }).getByTitle("Chat");
const row = (page: Page, name: string) => page.getByRole("row", { name }).getByRole("button").first();
const box = (page: Page) => page.getByLabel("Write a message");
const log = (page: Page) => page.getByRole("log");

test("two colleagues write, speak and send files to each other", async () => {
  // The first message reaches whoever looks elsewhere as a number.
  await chatButton(asha.page).click();
  await asha.page.getByRole("button", { name: "New conversation" }).click();
  await asha.page.getByLabel("Search team members").fill("nish");
  await asha.page.getByRole("button", { name: "Nisha Kulkarni" }).click();
  await box(asha.page).and(asha.page.locator(":focus")).waitFor();
  await box(asha.page).fill("Is the return filed?\nThe client asks.");
  await asha.page.keyboard.press("Enter");
  await log(asha.page).getByTitle("Delivered").waitFor();
  await expect.poll(() => chatButton(other.page).textContent()).toBe("Chat1");
  await chatButton(other.page).click();
  const unread = row(other.page, "Asha Rao");
  await expect.poll(() => unread.textContent()).toContain("Is the return filed?");
  await unread.click();
  await log(asha.page).getByTitle("Read").waitFor();
  await expect.poll(() => chatButton(other.page).textContent()).toBe("Chat");
  expect(await findBarriers(asha.page)).toEqual([]);

  // A note of three seconds.
  await asha.page.getByTitle("Record a voice message").click();
  await asha.page.getByTitle("Stop recording").waitFor();
  await asha.page.waitForTimeout(3000);
  // The second press doesn't begin another one.
  await asha.page.getByTitle("Stop recording").dblclick({ delay: 60 });
  // A busy machine presses late.
  await log(other.page)
    .getByText(/^0:0[3-6]$/)
    .waitFor();
  await log(other.page).getByTitle("Play").click();
  await log(other.page).getByTitle("Pause").waitFor();

  // A file, which arrives as it was.
  const file = join(await newDataFolder(), "Challan.pdf");
  await writeFile(file, "%PDF".padEnd(1536, "."));
  await asha.electron.evaluate((electron, path) => {
    (electron as ElectronStandIn).standIn.answerNextDialog([path]);
  }, file);
  await asha.page.getByTitle("Attach a file").click();
  // Many people open a file by two presses. They are asked once where to save it.
  await log(other.page).getByRole("button", { name: "Challan.pdf 1.5 KB" }).dblclick();
  await other.page.getByText("File saved").waitFor();
  const saved = await readFile(join(other.dataFolder, "downloads", "Challan.pdf"), "utf8");
  expect(saved).toBe(await readFile(file, "utf8"));
  await other.page.getByLabel("Details").getByText("2 KB").waitFor();
  expect(await other.page.getByText("File saved").count()).toBe(1);
});

test("what couldn't be sent comes back, and stays where it was written", async () => {
  const { page } = asha;
  const kiran = await server.hire(owner.user, "Employee", "Kiran Desai");
  const write = async ({ call }: typeof kiran, body: string) => {
    const { id } = await call("chat.getOrCreateDirectConversation", { userId: owner.user.id });
    await call("chat.sendMessage", { conversationId: id, body });
  };
  await chatButton(page).click();
  for (const colleague of [kiran, nisha]) {
    const name = colleague.user.displayName;
    await write(colleague, `From ${name}`);
    await row(page, name).press("Enter");
    await log(page).getByText(`From ${name}`).waitFor();
  }
  await write(kiran, "Are you there?");
  await expect.poll(() => chatButton(page).textContent()).toBe("Chat1");

  await server.restart(async () => {
    await box(page).fill("Please call the client.");
    await page.getByRole("button", { name: "Send" }).click();
    await page.getByText("Could not send message").waitFor();
    expect(await box(page).inputValue()).toBe("Please call the client.");

    await row(page, "Kiran Desai").hover();
    await page.getByRole("button", { name: "Archive Kiran Desai" }).click();
    await row(page, "Kiran Desai").press("Enter");
    await log(page).getByText("Are you there?").waitFor();
    expect(await box(page).inputValue()).toBe("");
  });
  // What he has read meanwhile is no longer new.
  await expect.poll(() => chatButton(page).textContent(), { timeout: 10_000 }).toBe("Chat");

  // Out of the way, until somebody writes there again.
  await row(page, "Nisha Kulkarni").hover();
  await page.getByRole("button", { name: "Archive Nisha Kulkarni" }).click();
  await expect.poll(() => row(page, "Nisha Kulkarni").count()).toBe(0);
  await write(nisha, "He has called.");
  await row(page, "Nisha Kulkarni").click();
  expect(await box(page).inputValue()).toBe("Please call the client.");

  // Tab doesn't go through all the others, of which there may be thousands.
  await row(page, "Nisha Kulkarni").press("Tab");
  await page.keyboard.press("Tab");
  expect(await log(page).evaluate((element) => element === document.activeElement)).toBe(true);
});

test("what was written or spoken is there once, though the answer got lost and it was sent again", async () => {
  const { page, electron } = asha;
  /** At once, or when it is let go. The app asks for it a second time, which is lost too. */
  const loseNextAnswer = (isHeld = false) =>
    electron.evaluateHandle(({ net }, isHeld) => {
      const { fetch } = net;
      let letGo = () => {};
      const isLost = new Promise<void>((resolve) => {
        letGo = resolve;
      });
      if (!isHeld) letGo();
      let isAskedAgain = false;
      net.fetch = async (address, request) => {
        const response = await fetch.call(net, address, request);
        if (!/\/chat\/(messages|attachments)$/.test(String(address))) return response;
        if (isAskedAgain) net.fetch = fetch;
        isAskedAgain = true;
        await isLost;
        throw new Error("The line is dead.");
      };
      return { letGo };
    }, isHeld);
  const unsent = page.getByRole("list", { name: "Not sent" });
  await row(page, "Kiran Desai").press("Enter");
  await loseNextAnswer();
  await box(page).fill("The challan is paid.");
  await box(page).press("Enter");
  await expect.poll(() => box(page).inputValue()).toBe("The challan is paid.");
  // What is typed while it is sent again is no part of the first.
  const line = await loseNextAnswer(true);
  await box(page).press("Enter");
  await box(page).fill("Please file it.");
  await line.evaluate(({ letGo }) => letGo());
  await expect.poll(() => box(page).inputValue()).toBe("The challan is paid.\nPlease file it.");
  await box(page).press("Enter");

  await page.getByTitle("Record a voice message").press("Enter");
  await loseNextAnswer();
  // So soon, Enter would count as pressed twice.
  await page.getByTitle("Stop recording").press("Space");
  await unsent.waitFor();
  // Whoever leaves in the middle of one finds that one too.
  await page.getByTitle("Record a voice message").press("Enter");
  await page.getByTitle("Stop recording").waitFor();
  await page
    .getByRole("navigation", { name: "Workspace" })
    .getByRole("button", { name: "Home" })
    .press("Enter");
  await page.getByText("It waits in the chat with Kiran Desai.").waitFor();
  await chatButton(page).press("Enter");
  await expect.poll(() => unsent.getByRole("listitem").count()).toBe(2);
  await row(page, "Nisha Kulkarni").press("Enter");
  await unsent.waitFor({ state: "detached" });
  await row(page, "Kiran Desai").press("Enter");
  for (const [before, key] of ["Space", "Enter"].entries()) {
    await unsent.getByRole("button", { name: "Send again" }).first().press(key);
    await expect.poll(() => unsent.getByRole("listitem").count()).toBe(1 - before);
  }
  const { items } = await owner.call("chat.listConversations", {});
  const { id: conversationId } = items.find(({ title }) => title === "Kiran Desai")!;
  const sent = (await owner.call("chat.listMessages", { conversationId })).items;
  expect(sent.map(({ body, kind }) => body ?? kind)).toEqual([
    "From Kiran Desai",
    "Are you there?",
    "The challan is paid.",
    "The challan is paid.\nPlease file it.",
    "voice",
    "voice",
  ]);
});

test("what is typed is kept: a text too long for one message, and its end for an emoji", async () => {
  const { page } = asha;
  const text = "Dear Nisha, ".repeat(400).trim();
  await row(page, "Nisha Kulkarni").press("Enter");
  await box(page).fill(text);
  await box(page).press("Enter");
  await page.getByText("It has 4,799 characters, and 4,000 fit in.").waitFor();
  await row(page, "Kiran Desai").press("Enter");
  await row(page, "Nisha Kulkarni").press("Enter");
  await page.getByTitle("Add an emoji").press("Enter");
  await page.getByRole("button", { name: "😀", exact: true }).press("Enter");
  expect(await box(page).inputValue()).toBe(`${text}😀`);
  await page.keyboard.press("Escape");
  // Deleted again, it is gone for good.
  await page.keyboard.press("Backspace");
  await row(page, "Kiran Desai").press("Enter");
  await row(page, "Nisha Kulkarni").press("Enter");
  expect(await box(page).inputValue()).toBe(text);
  await page.evaluate(() => window.api.window.close());
  await page.getByText("What you typed in a chat would be lost.").waitFor();
  await page.getByRole("button", { name: "Stay" }).press("Enter");
  await box(page).fill("");
});

test("a microphone doesn't stay on unseen, nor is what was said lost with it", async () => {
  const { page } = asha;
  const firm = server.context.store.firm(owner.user.tenantId!, { id: null, now: server.context.clock.now });
  postKavloNotice(server.context, firm, owner.user.id, { body: "Good morning" });
  await page.evaluate(() => {
    const { mediaDevices } = navigator;
    const ask = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (wanted) => {
      const stream = await ask(wanted);
      const [track] = stream.getTracks();
      addEventListener("unplugged", () => {
        track.stop();
        track.dispatchEvent(new Event("ended"));
      });
      return stream;
    };
  });
  await row(page, "Kiran Desai").press("Enter");
  await page.getByTitle("Record a voice message").press("Enter");
  await page.getByTitle("Stop recording").waitFor();
  await row(page, "Kavlo").press("Enter");
  await page.getByRole("button", { name: "Stop recording for Kiran Desai" }).press("Enter");
  await row(page, "Kiran Desai").getByText("Voice message").waitFor();

  await row(page, "Kiran Desai").press("Enter");
  await page.getByTitle("Record a voice message").press("Enter");
  await page.getByTitle("Stop recording").waitFor();
  await page.evaluate(() => dispatchEvent(new Event("unplugged")));
  await page.getByText("The microphone was disconnected.").waitFor();
  await page.getByRole("button", { name: "Send again" }).press("Enter");
  await page.getByRole("list", { name: "Not sent" }).waitFor({ state: "detached" });
});

test("in a client's group, what he asks for becomes one task", async () => {
  const { call } = owner;
  const { id: clientId } = await owner.client("Aarohan Textiles");
  await call("clientAssignees.add", { clientId, userId: nisha.user.id, role: "Assignee" });
  await call("clientContacts.create", {
    clientId,
    firstName: "Vikram",
    email: "vikram@clients.example",
    pan: "ABCDE1234F",
    dateOfBirth: "1980-01-01",
    addressLine1: "7, Lake Road",
    hasPortalAccess: true,
  });
  const service = await call("services.create", {
    name: "Net Worth Certificate",
    category: "Certification",
    frequency: "-",
    isRecurring: false,
    fee: 4711,
  });
  const vikram = await server.openPortal("vikram@clients.example");
  const { id: conversationId } = await vikram.call("portalChat.getConversation", { clientId });
  await vikram.call("portalChat.sendMessage", {
    clientId,
    conversationId,
    requestedServiceId: service.id,
    body: "For the bank.",
  });

  // Both have the dialog open. The second reads why there is no other task.
  for (const { page } of [other, asha]) {
    // The row may stand where another was pressed just now: a press there would count as the second of a double click.
    await row(page, "Aarohan Textiles").press("Enter");
    await log(page).getByRole("button", { name: "Create task" }).click();
  }
  const create = (page: Page) => page.getByRole("button", { name: "Create Task", exact: true }).click();
  await create(asha.page);
  await other.page.getByText("Task created — see below.").waitFor();
  await create(other.page);
  await other.page.getByText("This request already has its task").waitFor();
  await other.page.keyboard.press("Escape");
  const { items: tasks } = await call("tasks.list", { clientId });
  expect(tasks.map(({ name, assigneeIds }) => [name, assigneeIds])).toEqual([
    [service.name, [nisha.user.id]],
  ]);

  // The task can be shown there too, and a colleague called by name.
  await asha.page.getByTitle("Tag a task").click();
  await asha.page.getByRole("button", { name: "Net Worth Certificate Aarohan Textiles" }).click();
  await expect.poll(() => log(other.page).getByRole("button", { name: "View Details" }).count()).toBe(2);
  // Also where a card takes all the room there is, it can be taken back.
  await asha.page.setViewportSize({ width: 960, height: 560 });
  await asha.page.getByRole("button", { name: "Close details" }).click();
  await asha.page.getByRole("button", { name: "Show details" }).click();
  await log(asha.page).getByRole("button", { name: "Delete message" }).click();
  // At twice the size the details lie over the messages, and only when they are asked for.
  await asha.page.setViewportSize({ width: 800, height: 500 });
  const details = asha.page.getByRole("complementary", { name: "Details" });
  await expect.poll(() => details.count()).toBe(0);
  const room = () => log(asha.page).evaluate((messages) => messages.clientWidth);
  const before = await room();
  await asha.page.getByRole("button", { name: "Show details" }).press("Enter");
  await details.waitFor();
  expect(await room()).toBe(before);
  await asha.page.keyboard.press("Escape");
  await expect.poll(() => details.count()).toBe(0);
  await asha.page.setViewportSize({ width: 960, height: 560 });
  await log(other.page).getByText("This message was deleted").waitFor();
  await box(other.page).pressSequentially("Thank you @ash");
  await other.page.getByRole("region", { name: "Members" }).getByRole("button", { name: "Asha Rao" }).click();
  await other.page.keyboard.type("for this.");
  await other.page.keyboard.press("Enter");
  await log(other.page).locator("strong", { hasText: "@Asha Rao" }).waitFor();
  await log(asha.page).getByText("Thank you @Asha Rao for this.").waitFor();

  expect(await findBarriers(asha.page)).toEqual([]);

  // Whoever doesn't work for the client any more has no business there, but what he was writing stays until he is done.
  await box(other.page).fill("The acknowledgement is AB12");
  const [assignee] = (await call("clientAssignees.list", { clientId })).items;
  await call("clientAssignees.remove", { id: assignee.id });
  await other.page.getByText("What you typed can't be saved any more, but you can still copy it.").waitFor();
  expect(await box(other.page).inputValue()).toBe("The acknowledgement is AB12");
  await box(other.page).fill("");
  await other.page.getByText("Select a conversation").waitFor();
  expect(await row(other.page, "Aarohan Textiles").count()).toBe(0);
});
