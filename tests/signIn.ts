import type { Page } from "playwright";

/** Signs in as the user does, with the code that the server has just sent. */
export async function signIn(page: Page, server: { lastCode: () => string }, email: string): Promise<void> {
  await page.getByLabel("Work email").fill(email);
  await page.getByRole("button", { name: "Send one-time password" }).click();
  const box = page.getByLabel("One-time code");
  await box.waitFor();
  await box.fill(server.lastCode());
  await page.getByRole("button", { name: "Verify & Sign In" }).click();
  await box.waitFor({ state: "detached" });
}

export async function signOut(page: Page): Promise<void> {
  await page.getByRole("button", { name: "Account of" }).click();
  await page.getByRole("menuitem", { name: "Sign out" }).click();
}
