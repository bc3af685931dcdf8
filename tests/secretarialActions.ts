import type { Page } from "playwright";
import { expect } from "vitest";

/** Actions of a user on the screen of a company's statutory registers. */
export function createSecretarialActions(page: Page) {
  const dialog = page.getByRole("dialog");
  const field = (name: string) => dialog.getByLabel(name, { exact: true });
  return {
    dialog,
    /** A field of the open dialog. */
    field,
    button: (name: string) => page.getByRole("button", { name, exact: true }),
    waitForText: (text: string | RegExp) => page.getByText(text, { exact: true }).first().waitFor(),
    expectFieldValue: (name: string) => expect.poll(() => field(name).inputValue()),
    openRegister: (name: string) =>
      page
        .getByRole("navigation", { name: "Registers" })
        .getByRole("button", { name: new RegExp(`^${name}( \\d+| Needs attention)?$`) })
        .click(),
    selectOption: async (name: string, option: string) => {
      await dialog.getByRole("combobox", { name, exact: true }).click();
      await page.getByRole("option", { name: option, exact: true }).click();
    },
    saveEntry: async (label = "Add entry") => {
      await dialog.getByRole("button", { name: label }).click();
      await dialog.waitFor({ state: "detached" });
    },
  };
}
