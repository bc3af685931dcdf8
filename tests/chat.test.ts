import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { postKavloNotice } from "@server/business/messages";
import { startTestServer } from "@server/testing";
import type { ElectronStandIn } from "@stand-in/standIn";
import type { Page } from "playwright";
import { expect, test } from "vitest";
import { createDataFolder, startApp } from "./app";
import { findAccessibilityProblems } from "./findAccessibilityProblems";
import { signIn } from "./signIn";

const server = await startTestServer();
const owner = await server.openFirm("Iyer Qureshi & Co.", "asha@iyer.example");
const nisha = await server.hire(owner.user, "Employee", "Nisha Kulkarni");

async function openChat(email: string) {
  const app = await startApp({
    env: { KAVLO_API_URL: server.address },
    chromiumSwitches: ["--use-fake-device-for-media-stream"],
  });
  await signIn(app.page, server, email);
  return app;
}
const ashaApp = await openChat(owner.email);
const nishaApp = await openChat(nisha.email);

const chatButton = (page: Page) => page.getByRole("navigation", { name: "Apps" }).getByTitle("Chat");
const conversationRow = (page: Page, name: string) =>
  page.getByRole("row", { name }).getByRole("button").first();
const messageField = (page: Page) => page.getByLabel("Write a message");
const messageLog = (page: Page) => page.getByRole("log");

test("two staff members exchange texts, voice messages and files", async () => {
  // Nisha is on another screen, and sees the number of unread messages.
  await chatButton(ashaApp.page).click();
  await ashaApp.page.getByRole("button", { name: "New conversation" }).click();
  await ashaApp.page.getByLabel("Search team members").fill("nish");
  await ashaApp.page.getByRole("button", { name: "Nisha Kulkarni" }).click();
  await messageField(ashaApp.page).and(ashaApp.page.locator(":focus")).waitFor();
  await messageField(ashaApp.page).fill("Is the return filed?\nThe client asks.");
  await ashaApp.page.keyboard.press("Enter");
  await messageLog(ashaApp.page).getByTitle("Delivered").waitFor();
  await expect.poll(() => chatButton(nishaApp.page).textContent()).toBe("Chat1");
  await chatButton(nishaApp.page).click();
  const unread = conversationRow(nishaApp.page, "Asha Rao");
  await expect.poll(() => unread.textContent()).toContain("Is the return filed?");
  await unread.click();
  await messageLog(ashaApp.page).getByTitle("Read").waitFor();
  await expect.poll(() => chatButton(nishaApp.page).textContent()).toBe("Chat");
  expect(await findAccessibilityProblems(ashaApp.page)).toEqual([]);

  // A voice message of three seconds.
  await ashaApp.page.getByTitle("Record a voice message").click();
  await ashaApp.page.getByTitle("Stop recording").waitFor();
  await ashaApp.page.waitForTimeout(3000);
  // The second click doesn't start another recording.
  await ashaApp.page.getByTitle("Stop recording").dblclick({ delay: 60 });
  // On a busy machine, the click comes late.
  await messageLog(nishaApp.page)
    .getByText(/^0:0[3-6]$/)
    .waitFor();
  await messageLog(nishaApp.page).getByTitle("Play").click();
  await messageLog(nishaApp.page).getByTitle("Pause").waitFor();

  // A file, which arrives unchanged.
  const file = join(await createDataFolder(), "Challan.pdf");
  await writeFile(file, "%PDF".padEnd(1536, "."));
  await ashaApp.electron.evaluate((electron, path) => {
    (electron as ElectronStandIn).standIn.answerNextDialog([path]);
  }, file);
  await ashaApp.page.getByTitle("Attach a file").click();
  // A double click downloads the file only once.
  await messageLog(nishaApp.page).getByRole("button", { name: "Challan.pdf 1.5 KB" }).dblclick();
  await nishaApp.page.getByText("File saved").waitFor();
  const savedFile = await readFile(join(nishaApp.dataFolder, "downloads", "Challan.pdf"), "utf8");
  expect(savedFile).toBe(await readFile(file, "utf8"));
  await nishaApp.page.getByLabel("Details").getByText("2 KB").waitFor();
  expect(await nishaApp.page.getByText("File saved").count()).toBe(1);
});

test("a text that couldn't be sent returns to the field of its conversation", async () => {
  const { page } = ashaApp;
  const kiran = await server.hire(owner.user, "Employee", "Kiran Desai");
  const sendMessage = async ({ call }: typeof kiran, body: string) => {
    const { id } = await call("chat.getOrCreateDirectConversation", { userId: owner.user.id });
    await call("chat.sendMessage", { conversationId: id, body });
  };
  await chatButton(page).click();
  for (const colleague of [kiran, nisha]) {
    const name = colleague.user.displayName;
    await sendMessage(colleague, `From ${name}`);
    await conversationRow(page, name).press("Enter");
    await messageLog(page).getByText(`From ${name}`).waitFor();
  }
  await sendMessage(kiran, "Are you there?");
  await expect.poll(() => chatButton(page).textContent()).toBe("Chat1");

  await server.restart(async () => {
    await messageField(page).fill("Please call the client.");
    await page.getByRole("button", { name: "Send" }).click();
    await page.getByText("Could not send message").waitFor();
    expect(await messageField(page).inputValue()).toBe("Please call the client.");

    await conversationRow(page, "Kiran Desai").hover();
    await page.getByRole("button", { name: "Archive Kiran Desai" }).click();
    await conversationRow(page, "Kiran Desai").press("Enter");
    await messageLog(page).getByText("Are you there?").waitFor();
    expect(await messageField(page).inputValue()).toBe("");
  });
  // The message that Asha read offline is marked as read.
  await expect.poll(() => chatButton(page).textContent(), { timeout: 10_000 }).toBe("Chat");

  // A new message moves an archived conversation back to the list.
  await conversationRow(page, "Nisha Kulkarni").hover();
  await page.getByRole("button", { name: "Archive Nisha Kulkarni" }).click();
  await expect.poll(() => conversationRow(page, "Nisha Kulkarni").count()).toBe(0);
  await sendMessage(nisha, "He has called.");
  await conversationRow(page, "Nisha Kulkarni").click();
  expect(await messageField(page).inputValue()).toBe("Please call the client.");

  // The Tab key skips the other conversations, because there may be thousands.
  await conversationRow(page, "Nisha Kulkarni").press("Tab");
  await page.keyboard.press("Tab");
  expect(await messageLog(page).evaluate((element) => element === document.activeElement)).toBe(true);
});

test("a message that is sent again because the answer got lost arrives only once", async () => {
  const { page, electron } = ashaApp;
  /**
   * Makes the next message fail after the server has received it. The app repeats the request once, which fails too.
   * With `isDelayed`, the requests fail only when `release` is called.
   */
  const loseNextAnswer = (isDelayed = false) =>
    electron.evaluateHandle(({ net }, isDelayed) => {
      const { fetch } = net;
      let release = () => {};
      const isReleased = new Promise<void>((resolve) => {
        release = resolve;
      });
      if (!isDelayed) release();
      let isSecondRequest = false;
      net.fetch = async (address, request) => {
        const response = await fetch.call(net, address, request);
        if (!/\/chat\/(messages|attachments)$/.test(String(address))) return response;
        if (isSecondRequest) net.fetch = fetch;
        isSecondRequest = true;
        await isReleased;
        throw new Error("The connection was lost.");
      };
      return { release };
    }, isDelayed);
  const unsentVoiceMessages = page.getByRole("list", { name: "Not sent" });
  await conversationRow(page, "Kiran Desai").press("Enter");
  await loseNextAnswer();
  await messageField(page).fill("The challan is paid.");
  await messageField(page).press("Enter");
  await expect.poll(() => messageField(page).inputValue()).toBe("The challan is paid.");
  // After the next failure, the field also contains newly typed text. The server must not see this as a repetition.
  const delayedAnswer = await loseNextAnswer(true);
  await messageField(page).press("Enter");
  await messageField(page).fill("Please file it.");
  await delayedAnswer.evaluate(({ release }) => release());
  await expect.poll(() => messageField(page).inputValue()).toBe("The challan is paid.\nPlease file it.");
  await messageField(page).press("Enter");

  await page.getByTitle("Record a voice message").press("Enter");
  await loseNextAnswer();
  // A second Enter so soon would count as a double click.
  await page.getByTitle("Stop recording").press("Space");
  await unsentVoiceMessages.waitFor();
  // A recording that is interrupted because the user leaves the chat is listed too.
  await page.getByTitle("Record a voice message").press("Enter");
  await page.getByTitle("Stop recording").waitFor();
  await page
    .getByRole("navigation", { name: "Workspace" })
    .getByRole("button", { name: "Home" })
    .press("Enter");
  await page.getByText("You can still send the recording in the chat with Kiran Desai.").waitFor();
  await chatButton(page).press("Enter");
  await expect.poll(() => unsentVoiceMessages.getByRole("listitem").count()).toBe(2);
  await conversationRow(page, "Nisha Kulkarni").press("Enter");
  await unsentVoiceMessages.waitFor({ state: "detached" });
  await conversationRow(page, "Kiran Desai").press("Enter");
  for (const [index, key] of ["Space", "Enter"].entries()) {
    await unsentVoiceMessages.getByRole("button", { name: "Send again" }).first().press(key);
    await expect.poll(() => unsentVoiceMessages.getByRole("listitem").count()).toBe(1 - index);
  }
  const { items } = await owner.call("chat.listConversations", {});
  const { id: conversationId } = items.find(({ title }) => title === "Kiran Desai")!;
  const sentMessages = (await owner.call("chat.listMessages", { conversationId })).items;
  expect(sentMessages.map(({ body, kind }) => body ?? kind)).toEqual([
    "From Kiran Desai",
    "Are you there?",
    "The challan is paid.",
    "The challan is paid.\nPlease file it.",
    "voice",
    "voice",
  ]);
});

test("a text that is too long for one message stays in the field, and an emoji is added at its end", async () => {
  const { page } = ashaApp;
  const text = "Dear Nisha, ".repeat(400).trim();
  await conversationRow(page, "Nisha Kulkarni").press("Enter");
  await messageField(page).fill(text);
  await messageField(page).press("Enter");
  await page.getByText("It has 4,799 characters. The limit is 4,000.").waitFor();
  await conversationRow(page, "Kiran Desai").press("Enter");
  await conversationRow(page, "Nisha Kulkarni").press("Enter");
  await page.getByTitle("Add an emoji").press("Enter");
  await page.getByRole("button", { name: "😀", exact: true }).press("Enter");
  expect(await messageField(page).inputValue()).toBe(`${text}😀`);
  await page.keyboard.press("Escape");
  // The emoji stays deleted when the conversation is opened again.
  await page.keyboard.press("Backspace");
  await conversationRow(page, "Kiran Desai").press("Enter");
  await conversationRow(page, "Nisha Kulkarni").press("Enter");
  expect(await messageField(page).inputValue()).toBe(text);
  await page.evaluate(() => window.api.window.close());
  await page.getByText("What you typed in a chat would be lost.").waitFor();
  await page.getByRole("button", { name: "Stay" }).press("Enter");
  await messageField(page).fill("");
});

test("a recording can be stopped from any conversation, and isn't lost if the microphone is disconnected", async () => {
  const { page } = ashaApp;
  const firm = server.context.store.firm(owner.user.tenantId!, { id: null, now: server.context.clock.now });
  postKavloNotice(server.context, firm, owner.user.id, { body: "Good morning" });
  await page.evaluate(() => {
    const { mediaDevices } = navigator;
    const getUserMedia = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (constraints) => {
      const stream = await getUserMedia(constraints);
      const [track] = stream.getTracks();
      addEventListener("unplugged", () => {
        track.stop();
        track.dispatchEvent(new Event("ended"));
      });
      return stream;
    };
  });
  await conversationRow(page, "Kiran Desai").press("Enter");
  await page.getByTitle("Record a voice message").press("Enter");
  await page.getByTitle("Stop recording").waitFor();
  await conversationRow(page, "Kavlo").press("Enter");
  await page.getByRole("button", { name: "Stop recording for Kiran Desai" }).press("Enter");
  await conversationRow(page, "Kiran Desai").getByText("Voice message").waitFor();

  await conversationRow(page, "Kiran Desai").press("Enter");
  await page.getByTitle("Record a voice message").press("Enter");
  await page.getByTitle("Stop recording").waitFor();
  await page.evaluate(() => dispatchEvent(new Event("unplugged")));
  await page.getByText("The microphone was disconnected.").waitFor();
  await page.getByRole("button", { name: "Send again" }).press("Enter");
  await page.getByRole("list", { name: "Not sent" }).waitFor({ state: "detached" });
});

test("a client's service request in the client group becomes one task", async () => {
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

  // Both users open the dialog. The second one is told that the task already exists.
  for (const { page } of [nishaApp, ashaApp]) {
    // A mouse click could count as the second one of a double click, if another row was clicked in the same place.
    await conversationRow(page, "Aarohan Textiles").press("Enter");
    await messageLog(page).getByRole("button", { name: "Create task" }).click();
  }
  const create = (page: Page) => page.getByRole("button", { name: "Create Task", exact: true }).click();
  await create(ashaApp.page);
  await nishaApp.page.getByText("Task created — see below.").waitFor();
  await create(nishaApp.page);
  await nishaApp.page.getByText("A task was already created for this request").waitFor();
  await nishaApp.page.keyboard.press("Escape");
  const { items: tasks } = await call("tasks.list", { clientId });
  expect(tasks.map(({ name, assigneeIds }) => [name, assigneeIds])).toEqual([
    [service.name, [nisha.user.id]],
  ]);

  // A task can be tagged, and a participant mentioned.
  await ashaApp.page.getByTitle("Tag a task").click();
  await ashaApp.page.getByRole("button", { name: "Net Worth Certificate Aarohan Textiles" }).click();
  await expect
    .poll(() => messageLog(nishaApp.page).getByRole("button", { name: "View Details" }).count())
    .toBe(2);
  // The delete button is also visible in a narrow window, where the card takes the full width.
  await ashaApp.page.setViewportSize({ width: 960, height: 560 });
  await ashaApp.page.getByRole("button", { name: "Close details" }).click();
  await ashaApp.page.getByRole("button", { name: "Show details" }).click();
  await messageLog(ashaApp.page).getByRole("button", { name: "Delete message" }).click();
  // In an enlarged window, the details cover the messages, and are closed at first.
  await ashaApp.page.setViewportSize({ width: 800, height: 500 });
  const details = ashaApp.page.getByRole("complementary", { name: "Details" });
  await expect.poll(() => details.count()).toBe(0);
  const messagesWidth = () => messageLog(ashaApp.page).evaluate((messages) => messages.clientWidth);
  const widthBefore = await messagesWidth();
  await ashaApp.page.getByRole("button", { name: "Show details" }).press("Enter");
  await details.waitFor();
  expect(await messagesWidth()).toBe(widthBefore);
  await ashaApp.page.keyboard.press("Escape");
  await expect.poll(() => details.count()).toBe(0);
  await ashaApp.page.setViewportSize({ width: 960, height: 560 });
  await messageLog(nishaApp.page).getByText("This message was deleted").waitFor();
  await messageField(nishaApp.page).pressSequentially("Thank you @ash");
  await nishaApp.page
    .getByRole("region", { name: "Members" })
    .getByRole("button", { name: "Asha Rao" })
    .click();
  await nishaApp.page.keyboard.type("for this.");
  await nishaApp.page.keyboard.press("Enter");
  await messageLog(nishaApp.page).locator("strong", { hasText: "@Asha Rao" }).waitFor();
  await messageLog(ashaApp.page).getByText("Thank you @Asha Rao for this.").waitFor();

  expect(await findAccessibilityProblems(ashaApp.page)).toEqual([]);

  // A staff member who isn't assigned to the client any more loses access, but can still copy unsent text.
  await messageField(nishaApp.page).fill("The acknowledgement is AB12");
  const [assignee] = (await call("clientAssignees.list", { clientId })).items;
  await call("clientAssignees.remove", { id: assignee.id });
  await nishaApp.page
    .getByText("What you typed can't be saved any more, but you can still copy it.")
    .waitFor();
  expect(await messageField(nishaApp.page).inputValue()).toBe("The acknowledgement is AB12");
  await messageField(nishaApp.page).fill("");
  await nishaApp.page.getByText("Select a conversation").waitFor();
  expect(await conversationRow(nishaApp.page, "Aarohan Textiles").count()).toBe(0);
});
