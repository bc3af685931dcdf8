import { anyValue, emptyOutputSchema, mapOf, object, oneOf, type Read, text } from "./fields";
import { get, post } from "./operation";

/** The firm's settings by key. What a key holds belongs to the screens that read and write it. */
export const settingsListOutputSchema = mapOf(anyValue());
export type TenantSettings = Read<typeof settingsListOutputSchema>;

export const setSettingInputSchema = object({
  key: text({ min: 1, max: 200 }),
  /** "tenant" is shared by the whole firm, "user" belongs to the signed-in user alone. */
  scope: oneOf(["tenant", "user"]),
  /** The whole new value: it replaces the stored one. */
  value: anyValue(),
});

export const settingsOperations = {
  "settings.list": get("/v1/settings", emptyOutputSchema, settingsListOutputSchema),
  "settings.set": post("/v1/settings", setSettingInputSchema, emptyOutputSchema),
};
