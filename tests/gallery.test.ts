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

/** Opens one section of the gallery. `errors` collects the errors in the page's console. */
async function openSection(section: string, { width = 1600, height = 1000 } = {}) {
  const page = await context.newPage();
  await page.setViewportSize({ width, height });
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(error.message));
  page.on("console", (message) => message.type() === "error" && errors.push(message.text()));
  await page.goto(`${server.resolvedUrls?.local[0]}gallery.html#${section}`);
  await page.getByRole("heading", { level: 2 }).first().waitFor();
  return { page, errors, button: (name: string) => page.getByRole("button", { name, exact: true }) };
}

test("the accessibility checker finds no problems in any section, and no section causes an error", async () => {
  const { page } = await openSection("");
  const sections = await page
    .getByRole("navigation", { name: "Components" })
    .getByRole("link")
    .allInnerTexts();
  expect(sections).toContain("Dialogs");
  const problems = sections.map(async (section) => {
    const { page, errors } = await openSection(section);
    return [...(await findAccessibilityProblems(page)), ...errors].map((problem) => `${section}: ${problem}`);
  });
  expect((await Promise.all(problems)).flat()).toEqual([]);
}, 60_000);

test("only the upper one of two dialogs reacts to Escape and Enter, and the focus returns when it closes", async () => {
  const { page, button } = await openSection("Dialogs");
  // `getByRole` wouldn't find the lower dialog, because it is hidden from assistive technology.
  const countDialogs = () => page.locator("[role=dialog]").count();
  await button("A form").click();
  await expect.poll(() => page.getByLabel("First Name").evaluate(isFocused)).toBe(true);
  expect(await findAccessibilityProblems(page)).toEqual([]);

  await button("New designation").click();
  await page.getByLabel("Designation Name").fill("Partner");
  await page.keyboard.press("Enter");
  await expect.poll(countDialogs).toBe(1);
  await expect.poll(() => button("New designation").evaluate(isFocused)).toBe(true);
  expect(await page.getByText("Submitted 0 times").isVisible()).toBe(true);

  await page.keyboard.press("Enter");
  await expect.poll(countDialogs).toBe(2);
  // The form contains unsaved text, so Escape asks before the dialog closes.
  await page.keyboard.press("Escape");
  await button("Leave").click();
  await expect.poll(countDialogs).toBe(1);
  await page.keyboard.press("Escape");
  await expect.poll(() => button("A form").evaluate(isFocused)).toBe(true);
});

test("a dialog fits into a small window, and a click outside closes it", async () => {
  const { page, button } = await openSection("Dialogs", { width: 1000, height: 560 });
  await button("Very wide").click();
  expect(await page.getByRole("dialog").boundingBox()).toMatchObject({ width: 936 });
  await clickOutside(page, 10, 10);
  await expect.poll(() => page.getByRole("dialog").count()).toBe(0);
});

test("a confirmation can't be closed while its action runs, and stays open if the action fails", async () => {
  const { page, button } = await openSection("Dialogs");
  await button("Fail").click();
  const question = page.getByRole("alertdialog");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  // The clock is stopped, so the action can't end before the test has seen that it runs.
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

test("after a menu item has opened a confirmation, the focus returns to the menu's button", async () => {
  const { page, button } = await openSection("Dialogs");
  await button("From a menu").focus();
  await page.keyboard.press("Enter");
  await expect.poll(() => page.getByRole("menuitem").evaluate(isFocused)).toBe(true);
  await page.keyboard.press("Enter");
  await expect.poll(() => button("Cancel").evaluate(isFocused)).toBe(true);
  await page.keyboard.press("Enter");
  await expect.poll(() => button("From a menu").evaluate(isFocused)).toBe(true);
});

test("a click in a dialog doesn't trigger the click handler of the table row that contains it", async () => {
  const { page, button } = await openSection("Dialogs");
  await button("Delete row").click();
  await page.getByRole("heading", { name: "Delete row" }).click();
  await button("Confirm").click();
  await expect.poll(() => page.getByRole("alertdialog").count()).toBe(0);
  expect(await page.getByText("Row clicked 0 times").isVisible()).toBe(true);
});

test("dismissing a toast above a dialog doesn't close the dialog or move the focus", async () => {
  const { page, button } = await openSection("Toasts");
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

test("after the last toast was dismissed with the keyboard, the focus returns to where it was before", async () => {
  const { page, button } = await openSection("Toasts");
  // The clock is stopped, because toasts disappear automatically.
  await page.clock.install();
  await page.clock.pauseAt(Date.now() + 60_000);
  for (const tone of ["success", "danger"]) await button(tone).press("Enter");
  await button("Dismiss").first().press("Enter");
  await expect.poll(() => button("Dismiss").evaluate(isFocused)).toBe(true);
  await button("Dismiss").press("Enter");
  await expect.poll(() => button("danger").evaluate(isFocused)).toBe(true);
  // All pages of the test file share this clock.
  await page.clock.resume();
});

test("toasts never cover a dialog's buttons, even if there are many", async () => {
  const { page, button } = await openSection("Toasts", { width: 960, height: 560 });
  await button("From a dialog").click();
  for (let pushed = 0; pushed < 5; pushed++) await button("Push one").click({ position: { x: 4, y: 4 } });
  await button("Cancel").click();
  await expect.poll(() => page.getByRole("dialog").count()).toBe(0);
});

test("a click outside a menu closes the menu, and also works on the element that it hits", async () => {
  const { page, button } = await openSection("Controls");
  await button("More actions").click();
  await page.getByRole("menu").waitFor();
  await page.getByRole("tab", { name: "Quarterly" }).first().click();
  await expect.poll(() => page.getByRole("menu").count()).toBe(0);
  expect(await page.getByRole("tab", { name: "Quarterly", selected: true }).count()).toBe(2);
});

test("a list of 20,000 rows can be searched, filtered and paged, and stays the same after a reload", async () => {
  const { page } = await openSection("Tables");
  const example = page.locator("section").first();
  const waitForText = (text: string) => expect.poll(() => example.innerText()).toContain(text);
  const button = (name: string) => example.getByRole("button", { name, exact: true });

  await button("5").click();
  await waitForText("Showing 101–125 out of 20,000 items");
  // The list stays on its page when another user has deleted a client.
  await button("Remove a row").click();
  await waitForText("Showing 101–125 out of 19,999 items");

  await example.getByPlaceholder("Search clients…").fill(" ferozepur ");
  await waitForText("Showing 1–25 out of 2,857 items");
  await example.getByRole("button", { name: "Inactive" }).click();
  await waitForText("out of 571 items");
  await button("Filter").click();
  await example.getByRole("combobox", { name: "All entity types" }).click();
  await page.getByRole("option", { name: "Individual" }).click();
  await waitForText("out of 190 items");
  await button("3").click();
  await waitForText("Showing 51–75 out of 190 items");
  await page.reload();
  await waitForText("Showing 51–75 out of 190 items");
  expect(await findAccessibilityProblems(page)).toEqual([]);
  // On the last page, the button that was pressed with the keyboard keeps the focus.
  for (const last of [100, 125, 150, 175, 190]) {
    await button("Next page").press("Enter");
    await waitForText(`–${last} out of 190 items`);
  }
  await expect.poll(() => button("Next page").evaluate(isFocused)).toBe(true);

  await button("Clear all").click();
  await waitForText("Showing 1–25 out of 2,857 items");
  await expect.poll(() => example.getByPlaceholder("Search clients…").evaluate(isFocused)).toBe(true);
});

test("table rows can be selected and opened with the mouse and the keyboard, and Tab leaves the table after one row", async () => {
  const { page } = await openSection("Tables");
  const example = page.locator("section").first();
  const waitForText = (text: string) => expect.poll(() => example.innerText()).toContain(text);
  const checkbox = (name: string) => example.getByRole("checkbox", { name });
  const rows = example.locator("tbody tr");

  await checkbox("Select all rows").click();
  await checkbox("Select row").first().click();
  await waitForText("· 24 selected");
  expect(await checkbox("Select all rows").getAttribute("aria-checked")).toBe("mixed");
  await waitForText("Row opened last: none");
  await rows.nth(1).getByText("Active").click();
  await waitForText("Row opened last: CL-0002");

  // Selecting text with the mouse doesn't open its row.
  const codeBounds = (await rows.nth(4).getByText("24AAKCA4821M1ZK").boundingBox())!;
  await page.mouse.move(codeBounds.x + 1, codeBounds.y + 8);
  await page.mouse.down();
  await page.mouse.move(codeBounds.x + codeBounds.width, codeBounds.y + 8);
  await page.mouse.up();
  expect(await page.evaluate(() => String(getSelection()))).toBe("24AAKCA4821M1ZK");
  await waitForText("Row opened last: CL-0002");

  // Tab moves the focus to the row that was clicked last.
  await checkbox("Select all rows").focus();
  for (const key of ["Tab", "ArrowUp", "ArrowUp", "ArrowDown", "Enter"]) await page.keyboard.press(key);
  await waitForText("Row opened last: CL-0004");
  await page.keyboard.press("Space");
  await waitForText("· 23 selected");
  for (const key of ["Tab", "Tab", "Enter"]) await page.keyboard.press(key);
  await waitForText("deleted last: CL-0004");
  await page.keyboard.press("Tab");
  expect(await example.getByRole("combobox", { name: "Rows per page" }).evaluate(isFocused)).toBe(true);
});

test("columns keep their width during a search and fit the longest amount, and pinned columns cover the ones that scroll past", async () => {
  const { page } = await openSection("Tables", { width: 1100 });
  const list = page.locator("section").first();
  const getColumnWidths = () =>
    list.locator("th").evaluateAll((heads) => heads.map((head) => head.clientWidth));
  const widthsBefore = await getColumnWidths();
  // The total is much longer than the amounts in the rows, so its column must be wider than these need.
  const cutAmounts = await list
    .locator("td")
    .evaluateAll((cells) =>
      cells.flatMap((cell) =>
        cell.textContent?.includes("₹") && cell.scrollWidth > cell.clientWidth ? [cell.textContent] : [],
      ),
    );
  expect(cutAmounts).toEqual([]);
  await list.getByPlaceholder("Search clients…").fill("CL-0014");
  await list.getByText("out of 1 items").waitFor();
  expect(await getColumnWidths()).toEqual(widthsBefore);

  const example = page.locator("section").nth(1);
  await example.locator("tbody tr").nth(2).hover();
  const arePinnedCellsOnTop = await example.locator("table").evaluate((table: HTMLTableElement) => {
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
  expect(arePinnedCellsOnTop).toEqual(Array(5).fill([true, true, true]));
});

test("a select with 2,000 options scrolls to the selected one, and can be used with the keyboard", async () => {
  const { page } = await openSection("Selects");
  const client = page.getByRole("combobox", { name: "Client" });
  const highlighted = page.locator("[role=option][data-highlighted]");
  await client.click();
  await expect.poll(() => highlighted.innerText()).toContain("CL-1200");
  expect(await highlighted.evaluate(isFullyVisible)).toBe(true);

  await page.keyboard.type(" GIRNAR  cl-000");
  await expect.poll(() => page.getByRole("option").count()).toBe(3);
  expect(await findAccessibilityProblems(page)).toEqual([]);
  for (const key of ["ArrowUp", "ArrowDown", "ArrowDown", "ArrowDown", "ArrowDown"])
    await page.keyboard.press(key);
  expect(await highlighted.innerText()).toContain("CL-0007");
  await page.keyboard.type("x");
  await page.getByText("No matches.").waitFor();
  await page.keyboard.press("Enter");
  await page.keyboard.press("Backspace");
  await page.keyboard.press("Enter");
  await expect.poll(() => client.innerText()).toContain("CL-0001");
  expect(await client.evaluate(isFocused)).toBe(true);

  // Typing on the closed select opens its list and filters it.
  await page.keyboard.type("cl-0007");
  await expect.poll(() => page.getByRole("option").count()).toBe(1);
  await page.keyboard.press("Escape");

  // The list only renders more options when the user scrolls. All of them would take half a second on an office laptop.
  await client.click();
  await expect.poll(() => page.getByRole("option").count()).toBe(100);
  await page.getByRole("option").last().scrollIntoViewIfNeeded();
  await expect.poll(() => page.getByRole("option").count()).toBe(200);
});

test("keys and scrolling in a select's list don't affect the form, and a new option is added in a separate dialog", async () => {
  const { page, button } = await openSection("Selects", { width: 960, height: 560 });
  await button("Open the form").click();
  const form = page.locator("form");
  const getTopOfForm = () => form.evaluate((element) => element.getBoundingClientRect().top);
  const top = await getTopOfForm();

  await page.getByRole("combobox", { name: "State" }).click();
  await page.getByRole("option", { name: "Maharashtra" }).hover();
  for (const distance of [-2000, 2000, 2000]) await page.mouse.wheel(0, distance);
  await expect.poll(() => page.getByRole("option", { name: "Manipur" }).evaluate(isFullyVisible)).toBe(true);
  await page.keyboard.type("goa");
  await page.keyboard.press("Enter");
  await expect.poll(() => page.getByRole("combobox", { name: "State" }).innerText()).toBe("Goa");
  expect(await getTopOfForm()).toBe(top);

  const source = page.getByRole("combobox", { name: "Source", includeHidden: true }).last();
  const addSource = async (name: string) => {
    await source.click();
    await page.getByRole("option", { name: "+ Add new source" }).click();
    await expect.poll(() => page.getByLabel("Source Name").evaluate(isFocused)).toBe(true);
    await page.keyboard.type(name);
    await page.keyboard.press("Enter");
  };
  await addSource("Fail");
  await page.getByText("The list of sources can't be changed now.").waitFor();
  await page.getByLabel("Source Name").fill(" Newspaper ");
  await button("Save").click();
  await expect.poll(() => source.innerText()).toBe("Newspaper");
  await expect.poll(() => source.evaluate(isFocused)).toBe(true);
  await addSource("referral ");
  await expect.poll(() => source.innerText()).toBe("Referral");

  await page.keyboard.press("Escape");
  await page.getByText("submitted 0 times").waitFor();
});

test("if the user moves to the next field while a select's list is closing, the focus stays there", async () => {
  const { page } = await openSection("Selects");
  const nextField = page.getByRole("combobox", { name: "Client", exact: true });
  await page.clock.install();
  for (const [name, option] of [
    ["Status", "On hold"],
    ["State", "Goa"],
    ["Assignees", "Bihar"],
  ]) {
    await page.getByRole("combobox", { name, exact: true }).first().press("ArrowDown");
    await page.getByText(option, { exact: true }).last().waitFor();
    // Uses the page's own time, which is ahead of the real one after the first round.
    await page.clock.pauseAt(await page.evaluate(() => Date.now() + 60_000));
    await page.keyboard.press("Escape");
    await nextField.focus();
    await page.clock.runFor(100);
    expect(await nextField.evaluate(isFocused), name).toBe(true);
    // All pages of the test file share this clock.
    await page.clock.resume();
  }
});

test("Enter in a select's list selects an existing option and doesn't add a new one", async () => {
  const { page } = await openSection("Selects");
  const shortSelect = page.getByRole("combobox", { name: "Source", exact: true });
  const longSelect = page.getByRole("combobox", { name: "Source, long list" });
  for (const source of [shortSelect, longSelect]) {
    await source.press("ArrowDown");
    await page.getByRole("option", { name: "Referral" }).waitFor();
    await page.keyboard.press("Enter");
    await expect.poll(() => source.innerText()).toBe("Referral");
    await page.reload();
  }
  await longSelect.press("Enter");
  await page.keyboard.type("goa");
  await page.keyboard.press("Enter");
  await expect.poll(() => longSelect.innerText()).toBe("Goa");
});

test("a form marks invalid fields, keeps their values after an error, and saves only once after a double click", async () => {
  const { page, button } = await openSection("Forms");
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

test("a file that is too large doesn't replace the existing one", async () => {
  const { page, button } = await openSection("Forms");
  const slot = page.getByRole("group", { name: "Engagement letter" });
  await button("Choose file").click();
  await slot.getByText("Engagement letter signed").waitFor();
  await slot.getByRole("button", { name: "Replace" }).click();
  await slot.getByText("The limit is 8 MB").waitFor();
  await slot.getByRole("button", { name: "Remove" }).click();
  await slot.getByText("No file yet").waitFor();
});

test("several options can be selected, and are listed in the order of selection", async () => {
  const { page } = await openSection("Selects");
  const assignees = page.getByRole("combobox", { name: "Assignees" });
  await assignees.click();
  for (const name of ["Delhi", "Assam", "Delhi", "Delhi"]) await page.getByRole("checkbox", { name }).click();
  await page.getByText("Assam, Delhi").waitFor();
  expect(await findAccessibilityProblems(page)).toEqual([]);

  // Enter selects the first match. The next search text replaces the previous one.
  await page.getByPlaceholder("Search…").focus();
  for (const name of ["goa", "bihar"]) {
    await page.keyboard.type(name);
    await page.keyboard.press("Enter");
  }
  await page.getByText("Assam, Delhi, Goa, Bihar").waitFor();
  await page.keyboard.press("Escape");
  await expect.poll(() => assignees.innerText()).toBe("4 selected");
});

test("the first columns of a period grid stay visible while the periods scroll behind them", async () => {
  const { page } = await openSection("Periods");
  const grid = page.getByRole("region", { name: "Periods" }).nth(1);
  await grid.scrollIntoViewIfNeeded();
  const leftOffsets = await grid.evaluate((scroller) => {
    scroller.scrollLeft = 500;
    const { left } = scroller.getBoundingClientRect();
    return [...scroller.querySelectorAll("tbody tr:first-child th")].map((cell) => {
      const box = cell.getBoundingClientRect();
      const onTop = document.elementFromPoint(box.right - 2, box.top + 2);
      return cell.contains(onTop) && box.left - left;
    });
  });
  expect(leftOffsets).toEqual([0, 230]);
});

test("a period grid with 20,000 rows only renders those near the visible ones, and Tab leaves it after one cell", async () => {
  const { page, button } = await openSection("Periods");
  const grid = page.getByRole("region", { name: "Periods" }).first();
  const countRenderedRows = () => grid.getByRole("row").count();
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
  expect(await countRenderedRows()).toBeLessThan(60);
  await page.keyboard.press("ArrowUp");
  await page.keyboard.press("Enter");
  await page.getByText("picked: Salary Processing 9999, ").waitFor();
  const hasFocusInGrid = () => grid.evaluate((scroller) => scroller.contains(document.activeElement));
  for (const [key, keyBack] of [
    ["Tab", "Shift+Tab"],
    ["Shift+Tab", "Tab"],
  ]) {
    await page.keyboard.press(key);
    expect(await hasFocusInGrid()).toBe(false);
    await page.keyboard.press(keyBack);
  }
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await page.getByText("picked: GSTR-1 Return 10000, ").waitFor();
  await expect.poll(() => middle.isVisible()).toBe(true);
});

test("in high contrast mode, switched-on, selected, invalid and focused elements still look different", async () => {
  const { page } = await openSection("Controls");
  const getColors = (selector: string) =>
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
      expect(await getColors(on), on).not.toBe(await getColors(off));
    }
  }

  // The border of an invalid select shows whether it has the focus.
  const { page: selects } = await openSection("Selects");
  const invalid = selects.locator("[role=combobox][aria-invalid]");
  const getBorderColor = () => invalid.evaluate((field) => getComputedStyle(field).borderColor);
  const colorWithoutFocus = await getBorderColor();
  await invalid.focus();
  expect(await getBorderColor()).not.toBe(colorWithoutFocus);
});

test("a number field is empty for 0, keeps the typed text, and shows a value that the screen sets", async () => {
  const { page, button } = await openSection("Periods");
  const field = page.getByRole("spinbutton", { name: "Amount" });
  const expectTextAndAmount = async (text: string, amount: number) => {
    await page.getByText(`the amount is ${amount}`, { exact: false }).waitFor();
    expect(await field.inputValue()).toBe(text);
  };
  await expectTextAndAmount("", 0);
  await field.pressSequentially("2.50");
  await expectTextAndAmount("2.50", 2.5);
  await field.hover();
  await page.mouse.wheel(0, 100);
  await button("Set 100").click();
  await expectTextAndAmount("100", 100);
  await field.fill("");
  await expectTextAndAmount("", 0);
});

test("a year that is typed again in a date field replaces the previous one", async () => {
  const { page } = await openSection("Fields");
  const field = page.getByLabel("Date", { exact: true });
  await field.fill("2025-01-05");
  await field.press("Tab");
  await field.press("Tab");
  await field.pressSequentially("20262027");
  expect(await field.inputValue()).toBe("2027-01-05");
});

test("the mouse wheel scrolls a row of tabs sideways, and the page once the tabs have reached their end", async () => {
  const { page } = await openSection("Controls", { width: 960, height: 400 });
  const tabList = page.getByRole("tablist", { name: "Client, narrow" });
  const haveScrolled = () =>
    tabList.evaluate((element) => [element.scrollLeft > 0, document.querySelector("main")!.scrollTop > 0]);
  await tabList.hover();
  expect(await haveScrolled()).toEqual([false, false]);
  await page.mouse.wheel(0, 2000);
  await expect.poll(haveScrolled).toEqual([true, false]);
  await page.mouse.wheel(0, 100);
  await expect.poll(haveScrolled).toEqual([true, true]);
});

test("Tab leaves a row of tabs or buttons after one of them, and the active tab stays visible in a narrow window", async () => {
  const { page, button } = await openSection("Controls");
  const tabs = page.getByRole("tablist", { name: "Client", exact: true });
  await tabs.getByRole("tab").last().click();
  await page.setViewportSize({ width: 500, height: 700 });
  await expect
    .poll(() => tabs.evaluate((list) => list.scrollWidth - list.scrollLeft - list.clientWidth))
    .toBeLessThan(2);

  await button("All").focus();
  await page.keyboard.press("ArrowRight");
  await page.keyboard.press("ArrowRight");
  await expect.poll(() => button("Audit").evaluate(isFocused)).toBe(true);
  await page.keyboard.press("Tab");
  await expect.poll(() => page.getByRole("switch").first().evaluate(isFocused)).toBe(true);
});

const isFocused = (element: Element) => element === document.activeElement;

/** Whether an option is completely visible in its scrolling list. */
const isFullyVisible = (element: Element) => {
  const list = element.closest("[role=listbox]")!.getBoundingClientRect();
  const { top, bottom } = element.getBoundingClientRect();
  return top >= list.top - 1 && bottom <= list.bottom + 1;
};
