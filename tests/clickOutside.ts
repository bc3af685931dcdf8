import type { Page } from "playwright";

/** Clicks outside a dialog or menu that has just opened. */
export async function clickOutside(page: Page, x: number, y: number) {
  // Dialogs and menus only start to listen for such clicks in a timeout after they have opened.
  await page.evaluate(() => new Promise((resolve) => setTimeout(resolve)));
  await page.mouse.click(x, y);
}
