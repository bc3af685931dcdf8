import { findChromium } from "@stand-in/machine.mjs";
import { chromium } from "playwright";
import { createServer } from "vite";
import { afterAll, afterEach, expect, test } from "vitest";
import { clickOutside } from "./clickOutside";
import { findAccessibilityProblems } from "./findAccessibilityProblems";

const server = await createServer({ server: { port: 0 }, logLevel: "error" });
await server.listen();
const browser = await chromium.launch({ executablePath: findChromium() });
const context = await browser.newContext({ reducedMotion: "reduce" });

afterEach(() => Promise.all(context.pages().map((page) => page.close())));
afterAll(() => Promise.all([browser.close(), server.close()]));

/** One section of the gallery. What the page reports as an error is gathered in `errors`. */
async function open(section: string, { width = 1600, height = 1000 } = {}) {
  const page = await context.newPage();
  await page.setViewportSize({ width, height });
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(error.message));
  page.on("console", (message) => message.type() === "error" && errors.push(message.text()));
  await page.goto(`${server.resolvedUrls?.local[0]}gallery.html#${section}`);
  await page.getByRole("heading", { level: 2 }).first().waitFor();
  return { page, errors, button: (name: string) => page.getByRole("button", { name, exact: true }) };
}

test("an accessibility checker finds nothing, and no section reports an error", async () => {
  const { page } = await open("");
  const sections = await page
    .getByRole("navigation", { name: "Components" })
    .getByRole("link")
    .allInnerTexts();
  expect(sections).toContain("Dialogs");
  const faults = sections.map(async (section) => {
    const { page, errors } = await open(section);
    return [...(await findAccessibilityProblems(page)), ...errors].map((fault) => `${section}: ${fault}`);
  });
  expect((await Promise.all(faults)).flat()).toEqual([]);
}, 60_000);

test("a dialog within a dialog is the only one that hears Escape and Enter, and gives the focus back", async () => {
  const { page, button } = await open("Dialogs");
  // By attribute, because the lower one has no role for assistive tools while another stands above it.
  const dialogs = () => page.locator("[role=dialog]").count();
  await button("A form").click();
  await expect.poll(() => page.getByLabel("First Name").evaluate(isFocused)).toBe(true);
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await button("New designation").click();
  await page.getByLabel("Designation Name").fill("Partner");
  await page.keyboard.press("Enter");
  await expect.poll(dialogs).toBe(1);
  await expect.poll(() => button("New designation").evaluate(isFocused)).toBe(true);
  expect(await page.getByText("Submitted 0 times").isVisible()).toBe(true);

  await page.keyboard.press("Enter");
  await expect.poll(dialogs).toBe(2);
  // It still holds what was typed.
  await page.keyboard.press("Escape");
  await button("Leave").click();
  await expect.poll(dialogs).toBe(1);
  await page.keyboard.press("Escape");
  await expect.poll(() => button("A form").evaluate(isFocused)).toBe(true);
});

test("a dialog fits a small window and closes by a press beside it", async () => {
  const { page, button } = await open("Dialogs", { width: 1000, height: 560 });
  await button("Very wide").click();
  expect(await page.getByRole("dialog").boundingBox()).toMatchObject({ width: 936 });
  await clickOutside(page, 10, 10);
  await expect.poll(() => page.getByRole("dialog").count()).toBe(0);
});

test("a question can't be closed while its action runs, and stays after a failure", async () => {
  const { page, button } = await open("Dialogs");
  await button("Fail").click();
  const question = page.getByRole("alertdialog");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  // The action ends when the test has seen that it runs, however slow the machine is.
  await page.clock.install();
  await page.clock.pauseAt(Date.now() + 60_000);
  await question.getByRole("button", { name: "Delete" }).click();

  expect(await button("Working…").isDisabled()).toBe(true);
  expect(await button("Cancel").isDisabled()).toBe(true);
  await page.keyboard.press("Escape");
  await page.mouse.click(10, 10);
  await page.clock.resume();
  await expect.poll(() => question.getByRole("button", { name: "Delete" }).isEnabled()).toBe(true);
  await page.keyboard.press("Escape");
  await expect.poll(() => question.count()).toBe(0);
});

test("a question asked by a menu's entry gives the focus back to the menu's button", async () => {
  const { page, button } = await open("Dialogs");
  await button("From a menu").focus();
  await page.keyboard.press("Enter");
  await expect.poll(() => page.getByRole("menuitem").evaluate(isFocused)).toBe(true);
  await page.keyboard.press("Enter");
  await expect.poll(() => button("Cancel").evaluate(isFocused)).toBe(true);
  await page.keyboard.press("Enter");
  await expect.poll(() => button("From a menu").evaluate(isFocused)).toBe(true);
});

test("what a dialog is written in doesn't hear the clicks in it", async () => {
  const { page, button } = await open("Dialogs");
  await button("Delete row").click();
  await page.getByRole("heading", { name: "Delete row" }).click();
  await button("Confirm").click();
  await expect.poll(() => page.getByRole("alertdialog").count()).toBe(0);
  expect(await page.getByText("Row clicked 0 times").isVisible()).toBe(true);
});

test("a toast above a dialog is dismissed without closing the dialog or taking the focus", async () => {
  const { page, button } = await open("Toasts");
  await button("From a dialog").click();
  await button("Push one").click();
  await page.getByLabel("First Name").fill("Meera");
  await page.getByRole("status").getByText("Contact added").click();
  await page.getByLabel("First Name").click();
  await button("Dismiss").click();
  await expect.poll(() => page.getByRole("status").count()).toBe(0);
  await page.keyboard.type(" Pillai");
  expect(await page.getByLabel("First Name").inputValue()).toBe("Meera Pillai");
});

test("whoever dismisses toasts by keyboard is back where he worked after the last", async () => {
  const { page, button } = await open("Toasts");
  // They run out by themselves.
  await page.clock.install();
  await page.clock.pauseAt(Date.now() + 60_000);
  for (const tone of ["success", "danger"]) await button(tone).press("Enter");
  await button("Dismiss").first().press("Enter");
  await expect.poll(() => button("Dismiss").evaluate(isFocused)).toBe(true);
  await button("Dismiss").press("Enter");
  await expect.poll(() => button("danger").evaluate(isFocused)).toBe(true);
  // The clock is that of all pages.
  await page.clock.resume();
});

test("toasts leave free what one wants to press, however many there are", async () => {
  const { page, button } = await open("Toasts", { width: 960, height: 560 });
  await button("From a dialog").click();
  for (let pushed = 0; pushed < 5; pushed++) await button("Push one").click({ position: { x: 4, y: 4 } });
  await button("Cancel").click();
  await expect.poll(() => page.getByRole("dialog").count()).toBe(0);
});

test("the first press beside a menu closes it and acts there", async () => {
  const { page, button } = await open("Controls");
  await button("More actions").click();
  await page.getByRole("menu").waitFor();
  await page.getByRole("tab", { name: "Quarterly" }).first().click();
  await expect.poll(() => page.getByRole("menu").count()).toBe(0);
  expect(await page.getByRole("tab", { name: "Quarterly", selected: true }).count()).toBe(2);
});

test("a list of 20,000 is searched, filtered and paged, and finds itself as it was after a reload", async () => {
  const { page } = await open("Tables");
  const example = page.locator("section").first();
  const shows = (text: string) => expect.poll(() => example.innerText()).toContain(text);
  const button = (name: string) => example.getByRole("button", { name, exact: true });

  await button("5").click();
  await shows("Showing 101–125 out of 20,000 items");
  // Somebody else has deleted a client.
  await button("Remove a row").click();
  await shows("Showing 101–125 out of 19,999 items");

  await example.getByPlaceholder("Search clients…").fill(" ferozepur ");
  await shows("Showing 1–25 out of 2,857 items");
  await example.getByRole("button", { name: "Inactive" }).click();
  await shows("out of 571 items");
  await button("Filter").click();
  await example.getByRole("combobox", { name: "All entity types" }).click();
  await page.getByRole("option", { name: "Individual" }).click();
  await shows("out of 190 items");
  await button("3").click();
  await shows("Showing 51–75 out of 190 items");
  await page.reload();
  await shows("Showing 51–75 out of 190 items");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  // Whoever comes to the last page by keyboard stays at its foot.
  for (const last of [100, 125, 150, 175, 190]) {
    await button("Next page").press("Enter");
    await shows(`–${last} out of 190 items`);
  }
  await expect.poll(() => button("Next page").evaluate(isFocused)).toBe(true);

  await button("Clear all").click();
  await shows("Showing 1–25 out of 2,857 items");
  await expect.poll(() => example.getByPlaceholder("Search clients…").evaluate(isFocused)).toBe(true);
});

test("a table's rows are ticked and opened by mouse and by keyboard, with one Tab for all of them", async () => {
  const { page } = await open("Tables");
  const example = page.locator("section").first();
  const shows = (text: string) => expect.poll(() => example.innerText()).toContain(text);
  const box = (name: string) => example.getByRole("checkbox", { name });
  const rows = example.locator("tbody tr");

  await box("Select all rows").click();
  await box("Select row").first().click();
  await shows("· 24 selected");
  expect(await box("Select all rows").getAttribute("aria-checked")).toBe("mixed");
  await shows("Row opened last: none");
  await rows.nth(1).getByText("Active").click();
  await shows("Row opened last: CL-0002");

  // Marking a text doesn't open its row.
  const code = (await rows.nth(4).getByText("24AAKCA4821M1ZK").boundingBox())!;
  await page.mouse.move(code.x + 1, code.y + 8);
  await page.mouse.down();
  await page.mouse.move(code.x + code.width, code.y + 8);
  await page.mouse.up();
  expect(await page.evaluate(() => String(getSelection()))).toBe("24AAKCA4821M1ZK");
  await shows("Row opened last: CL-0002");

  // The row that was pressed last is the one that Tab comes to.
  await box("Select all rows").focus();
  for (const key of ["Tab", "ArrowUp", "ArrowUp", "ArrowDown", "Enter"]) await page.keyboard.press(key);
  await shows("Row opened last: CL-0004");
  await page.keyboard.press("Space");
  await shows("· 23 selected");
  for (const key of ["Tab", "Tab", "Enter"]) await page.keyboard.press(key);
  await shows("deleted last: CL-0004");
  await page.keyboard.press("Tab");
  expect(await example.getByRole("combobox", { name: "Rows per page" }).evaluate(isFocused)).toBe(true);
});

test("columns are as wide for one row as for many, and as the longest amount; pinned ones stay side by side and hide what scrolls past", async () => {
  const { page } = await open("Tables", { width: 1100 });
  const list = page.locator("section").first();
  const widths = () => list.locator("th").evaluateAll((heads) => heads.map((head) => head.clientWidth));
  const before = await widths();
  // The total of all amounts is far longer than each of them.
  const cut = await list
    .locator("td")
    .evaluateAll((cells) =>
      cells.flatMap((cell) =>
        cell.textContent?.includes("₹") && cell.scrollWidth > cell.clientWidth ? [cell.textContent] : [],
      ),
    );
  expect(cut).toEqual([]);
  await list.getByPlaceholder("Search clients…").fill("CL-0014");
  await list.getByText("out of 1 items").waitFor();
  expect(await widths()).toEqual(before);

  const example = page.locator("section").nth(1);
  await example.locator("tbody tr").nth(2).hover();
  const seen = await example.locator("table").evaluate((table: HTMLTableElement) => {
    const scroller = table.parentElement!;
    scroller.scrollLeft = 400;
    return [...table.rows].slice(0, 5).map((row) => {
      let edge = scroller.getBoundingClientRect().left;
      return [...row.cells].slice(0, 3).map((cell) => {
        const { left, right, top, height } = cell.getBoundingClientRect();
        const gap = Math.abs(left - edge);
        edge = right;
        const onTop = document.elementFromPoint(right - 2, top + height / 2);
        return gap < 0.1 && cell.contains(onTop) && /^rgb\(/.test(getComputedStyle(cell).backgroundColor);
      });
    });
  });
  expect(seen).toEqual(Array(5).fill([true, true, true]));
});

test("a select of 2,000 entries shows the chosen one, filters while one types and follows the arrow keys", async () => {
  const { page } = await open("Selects");
  const client = page.getByRole("combobox", { name: "Client" });
  const lit = page.locator("[role=option][data-highlighted]");
  await client.click();
  await expect.poll(() => lit.innerText()).toContain("CL-1200");
  expect(await lit.evaluate(isInSight)).toBe(true);

  await page.keyboard.type(" GIRNAR  cl-000");
  await expect.poll(() => page.getByRole("option").count()).toBe(3);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  for (const key of ["ArrowUp", "ArrowDown", "ArrowDown", "ArrowDown", "ArrowDown"])
    await page.keyboard.press(key);
  expect(await lit.innerText()).toContain("CL-0007");
  await page.keyboard.type("x");
  await page.getByText("No matches.").waitFor();
  await page.keyboard.press("Enter");
  await page.keyboard.press("Backspace");
  await page.keyboard.press("Enter");
  await expect.poll(() => client.innerText()).toContain("CL-0001");
  expect(await client.evaluate(isFocused)).toBe(true);

  // As in a short list, letters don't wait for it to be open.
  await page.keyboard.type("cl-0007");
  await expect.poll(() => page.getByRole("option").count()).toBe(1);
  await page.keyboard.press("Escape");

  // All of them would take half a second on an office laptop.
  await client.click();
  await expect.poll(() => page.getByRole("option").count()).toBe(100);
  await page.getByRole("option").last().scrollIntoViewIfNeeded();
  await expect.poll(() => page.getByRole("option").count()).toBe(200);
});

test("a select in a form keeps its keys and its scrolling, and adds a new entry in a dialog of its own", async () => {
  const { page, button } = await open("Selects", { width: 960, height: 560 });
  await button("Open the form").click();
  const form = page.locator("form");
  const topOfForm = () => form.evaluate((element) => element.getBoundingClientRect().top);
  const top = await topOfForm();

  await page.getByRole("combobox", { name: "State" }).click();
  await page.getByRole("option", { name: "Maharashtra" }).hover();
  for (const distance of [-2000, 2000, 2000]) await page.mouse.wheel(0, distance);
  await expect.poll(() => page.getByRole("option", { name: "Manipur" }).evaluate(isInSight)).toBe(true);
  await page.keyboard.type("goa");
  await page.keyboard.press("Enter");
  await expect.poll(() => page.getByRole("combobox", { name: "State" }).innerText()).toBe("Goa");
  expect(await topOfForm()).toBe(top);

  const source = page.getByRole("combobox", { name: "Source", includeHidden: true }).last();
  const add = async (name: string) => {
    await source.click();
    await page.getByRole("option", { name: "+ Add new source" }).click();
    await expect.poll(() => page.getByLabel("Source Name").evaluate(isFocused)).toBe(true);
    await page.keyboard.type(name);
    await page.keyboard.press("Enter");
  };
  await add("Fail");
  await page.getByText("The list of sources can't be changed now.").waitFor();
  await page.getByLabel("Source Name").fill(" Newspaper ");
  await button("Save").click();
  await expect.poll(() => source.innerText()).toBe("Newspaper");
  await expect.poll(() => source.evaluate(isFocused)).toBe(true);
  await add("referral ");
  await expect.poll(() => source.innerText()).toBe("Referral");

  await page.keyboard.press("Escape");
  await page.getByText("submitted 0 times").waitFor();
});

test("whoever is in the next field already when a select's list has closed stays there", async () => {
  const { page } = await open("Selects");
  const next = page.getByRole("combobox", { name: "Client", exact: true });
  await page.clock.install();
  for (const [name, option] of [
    ["Status", "On hold"],
    ["State", "Goa"],
    ["Assignees", "Bihar"],
  ]) {
    await page.getByRole("combobox", { name, exact: true }).first().press("ArrowDown");
    await page.getByText(option, { exact: true }).last().waitFor();
    // By the page's own time, which is ahead after the first round.
    await page.clock.pauseAt(await page.evaluate(() => Date.now() + 60_000));
    await page.keyboard.press("Escape");
    await next.focus();
    await page.clock.runFor(100);
    expect(await next.evaluate(isFocused), name).toBe(true);
    // The clock is that of all pages.
    await page.clock.resume();
  }
});

test("Enter in a select chooses an option, and never adds a new one by chance", async () => {
  const { page } = await open("Selects");
  const short = page.getByRole("combobox", { name: "Source", exact: true });
  const long = page.getByRole("combobox", { name: "Source, long list" });
  for (const source of [short, long]) {
    await source.press("ArrowDown");
    await page.getByRole("option", { name: "Referral" }).waitFor();
    await page.keyboard.press("Enter");
    await expect.poll(() => source.innerText()).toBe("Referral");
    await page.reload();
  }
  await long.press("Enter");
  await page.keyboard.type("goa");
  await page.keyboard.press("Enter");
  await expect.poll(() => long.innerText()).toBe("Goa");
});

test("a form marks what is refused, keeps it, and saves once however often one clicks", async () => {
  const { page, button } = await open("Forms");
  await button("Save Service").click();
  const name = page.getByLabel("Service Name");
  await expect.poll(() => name.evaluate(isFocused)).toBe(true);
  expect(await name.getAttribute("aria-invalid")).toBe("true");
  await name.fill("GST return");
  expect(await name.getAttribute("aria-invalid")).toBe(null);

  const fee = page.getByLabel("Professional Fee");
  await fee.fill("₹ 2500000.5");
  await button("Save Service").dblclick();
  await expect.poll(() => fee.getAttribute("aria-invalid")).toBe("true");
  expect(await fee.inputValue()).toBe("25,00,000.5");
  expect(await page.getByText("Could not save service").count()).toBe(1);
  expect(await findAccessibilityProblems(page)).toEqual([]);
});

test("a file that is too large leaves the one that is there", async () => {
  const { page, button } = await open("Forms");
  const slot = page.getByRole("group", { name: "Engagement letter" });
  await button("Choose file").click();
  await slot.getByText("Engagement letter signed").waitFor();
  await slot.getByRole("button", { name: "Replace" }).click();
  await slot.getByText("8 MB is the most").waitFor();
  await slot.getByRole("button", { name: "Remove" }).click();
  await slot.getByText("No file yet").waitFor();
});

test("several values are ticked in a row, the last one last", async () => {
  const { page } = await open("Selects");
  const assignees = page.getByRole("combobox", { name: "Assignees" });
  await assignees.click();
  for (const name of ["Delhi", "Assam", "Delhi", "Delhi"]) await page.getByRole("checkbox", { name }).click();
  await page.getByText("Assam, Delhi").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);

  // By keyboard the first one found is chosen, and the next name is typed right over the last.
  await page.getByPlaceholder("Search…").focus();
  for (const name of ["goa", "bihar"]) {
    await page.keyboard.type(name);
    await page.keyboard.press("Enter");
  }
  await page.getByText("Assam, Delhi, Goa, Bihar").waitFor();
  await page.keyboard.press("Escape");
  await expect.poll(() => assignees.innerText()).toBe("4 selected");
});

test("a period grid keeps its lead columns side by side above the periods that scroll past", async () => {
  const { page } = await open("Periods");
  const grid = page.getByRole("region", { name: "Periods" }).nth(1);
  await grid.scrollIntoViewIfNeeded();
  const leads = await grid.evaluate((scroller) => {
    scroller.scrollLeft = 500;
    const { left } = scroller.getBoundingClientRect();
    return [...scroller.querySelectorAll("tbody tr:first-child th")].map((cell) => {
      const box = cell.getBoundingClientRect();
      const onTop = document.elementFromPoint(box.right - 2, box.top + 2);
      return cell.contains(onTop) && box.left - left;
    });
  });
  expect(leads).toEqual([0, 230]);
});

test("a period grid of 20,000 rows draws those near the ones in sight, and is one stop of the Tab key", async () => {
  const { page, button } = await open("Periods");
  const grid = page.getByRole("region", { name: "Periods" }).first();
  const drawn = () => grid.getByRole("row").count();
  const scrollTo = (share: number) =>
    grid.evaluate((scroller, share) => {
      scroller.scrollTop = scroller.scrollHeight * share;
      return scroller.scrollHeight;
    }, share);
  await button("Trigger all due this month (3)").waitFor();

  const height = await scrollTo(0.5);
  const middle = grid.getByRole("row", { name: "GSTR-1 Return 10000 " });
  await middle.waitFor();
  expect(await middle.getAttribute("aria-rowindex")).toBe("10003");
  await middle.getByRole("button").first().focus();

  expect(await scrollTo(1)).toBe(height);
  await grid.getByRole("row", { name: "Salary Processing 19999 " }).waitFor();
  expect(await drawn()).toBeLessThan(60);
  await page.keyboard.press("ArrowUp");
  await page.keyboard.press("Enter");
  await page.getByText("picked: Salary Processing 9999, ").waitFor();
  const isWithin = () => grid.evaluate((scroller) => scroller.contains(document.activeElement));
  for (const [key, back] of [
    ["Tab", "Shift+Tab"],
    ["Shift+Tab", "Tab"],
  ]) {
    await page.keyboard.press(key);
    expect(await isWithin()).toBe(false);
    await page.keyboard.press(back);
  }
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await page.getByText("picked: GSTR-1 Return 10000, ").waitFor();
  await expect.poll(() => middle.isVisible()).toBe(true);
});

test("with few colours one still sees what is on, chosen, refused or has the focus", async () => {
  const { page } = await open("Controls");
  const looks = (selector: string) =>
    page
      .locator(selector)
      .first()
      .evaluate((element) => {
        const { backgroundColor, borderBottomColor } = getComputedStyle(element);
        return `${backgroundColor} ${borderBottomColor}`;
      });
  for (const colorScheme of ["light", "dark"] as const) {
    await page.emulateMedia({ forcedColors: "active", colorScheme });
    for (const [on, off] of [
      ["[role=switch][aria-checked=true]", "[role=switch][aria-checked=false]"],
      ["[role=tab].border-b-2[aria-selected=true]", "[role=tab].border-b-2[aria-selected=false]"],
      ["[role=tab].rounded-full[aria-selected=true]", "[role=tab].rounded-full[aria-selected=false]"],
      ["[aria-pressed=true]", "[aria-pressed=false]"],
      ["label:has(:checked)", "label:has([type=radio]:not(:checked))"],
    ]) {
      expect(await looks(on), on).not.toBe(await looks(off));
    }
  }

  // An invalid select's border was red with and without the focus.
  const { page: selects } = await open("Selects");
  const invalid = selects.locator("[role=combobox][aria-invalid]");
  const border = () => invalid.evaluate((field) => getComputedStyle(field).borderColor);
  const refused = await border();
  await invalid.focus();
  expect(await border()).not.toBe(refused);
});

test("a number field shows nothing for 0, keeps what is typed and follows the screen", async () => {
  const { page, button } = await open("Periods");
  const field = page.getByRole("spinbutton", { name: "Amount" });
  const shows = async (text: string, amount: number) => {
    await page.getByText(`the amount is ${amount}`, { exact: false }).waitFor();
    expect(await field.inputValue()).toBe(text);
  };
  await shows("", 0);
  await field.pressSequentially("2.50");
  await shows("2.50", 2.5);
  await field.hover();
  await page.mouse.wheel(0, 100);
  await button("Set 100").click();
  await shows("100", 100);
  await field.fill("");
  await shows("", 0);
});

test("a year that is typed anew takes the place of the one before", async () => {
  const { page } = await open("Fields");
  const field = page.getByLabel("Date", { exact: true });
  await field.fill("2025-01-05");
  await field.press("Tab");
  await field.press("Tab");
  await field.pressSequentially("20262027");
  expect(await field.inputValue()).toBe("2027-01-05");
});

test("the wheel scrolls a strip of tabs sideways, and the page once the strip has come to its end", async () => {
  const { page } = await open("Controls", { width: 960, height: 400 });
  const strip = page.getByRole("tablist", { name: "Client, narrow" });
  const scrolled = () =>
    strip.evaluate((element) => [element.scrollLeft > 0, document.querySelector("main")!.scrollTop > 0]);
  await strip.hover();
  expect(await scrolled()).toEqual([false, false]);
  await page.mouse.wheel(0, 2000);
  await expect.poll(scrolled).toEqual([true, false]);
  await page.mouse.wheel(0, 100);
  await expect.poll(scrolled).toEqual([true, true]);
});

test("a strip is one stop of the Tab key, and its active entry stays in sight as the window gets narrower", async () => {
  const { page, button } = await open("Controls");
  const tabs = page.getByRole("tablist", { name: "Client", exact: true });
  await tabs.getByRole("tab").last().click();
  await page.setViewportSize({ width: 500, height: 700 });
  await expect
    .poll(() => tabs.evaluate((strip) => strip.scrollWidth - strip.scrollLeft - strip.clientWidth))
    .toBeLessThan(2);

  await button("All").focus();
  await page.keyboard.press("ArrowRight");
  await page.keyboard.press("ArrowRight");
  await expect.poll(() => button("Audit").evaluate(isFocused)).toBe(true);
  await page.keyboard.press("Tab");
  await expect.poll(() => page.getByRole("switch").first().evaluate(isFocused)).toBe(true);
});

const isFocused = (element: Element) => element === document.activeElement;

/** Whether an element lies wholly within the box that scrolls it. */
const isInSight = (element: Element) => {
  const list = element.closest("[role=listbox]")!.getBoundingClientRect();
  const { top, bottom } = element.getBoundingClientRect();
  return top >= list.top - 1 && bottom <= list.bottom + 1;
};
