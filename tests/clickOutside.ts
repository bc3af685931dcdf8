import type { Page } from "playwright";

/** Presses beside what has just opened. It listens there from its next turn on, sooner than any hand could press. */
export async function clickOutside(page: Page, x: number, y: number) {
  await page.evaluate(() => new Promise((resolve) => setTimeout(resolve)));
  await page.mouse.click(x, y);
}
