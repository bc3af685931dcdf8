import type { Page } from "playwright";
import { expect } from "vitest";

/** What a person does among a company's registers. */
export function createSecretarialActions(page: Page) {
  const dialog = page.getByRole("dialog");
  const field = (name: string) => dialog.getByLabel(name, { exact: true });
  return {
    dialog,
    /** In the entry that is open. */
    field,
    button: (name: string) => page.getByRole("button", { name, exact: true }),
    waitForText: (text: string | RegExp) => page.getByText(text, { exact: true }).first().waitFor(),
    expectFieldValue: (name: string) => expect.poll(() => field(name).inputValue()),
    openRegister: (tab: string) =>
      page
        .getByRole("navigation", { name: "Registers" })
        .getByRole("button", { name: new RegExp(`^${tab}( \\d+| Needs attention)?$`) })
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
