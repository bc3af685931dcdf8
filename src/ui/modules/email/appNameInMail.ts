/** What the app is called in the mailbox's own words, beside Google's. */
export const APP_NAME_IN_MAIL = "Fernholt";
