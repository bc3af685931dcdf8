import type { Page } from "playwright";

/** Signs in with the code that the server sends. */
export async function signIn(page: Page, server: { lastCode: () => string }, email: string): Promise<void> {
  await page.getByLabel("Work email").fill(email);
  await page.getByRole("button", { name: "Send one-time password" }).click();
  const codeField = page.getByLabel("One-time code");
  await codeField.waitFor();
  await codeField.fill(server.lastCode());
  await page.getByRole("button", { name: "Verify & Sign In" }).click();
  await codeField.waitFor({ state: "detached" });
}

export async function signOut(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Account of" }).click();
  await page.getByRole("menuitem", { name: "Sign out" }).click();
}
