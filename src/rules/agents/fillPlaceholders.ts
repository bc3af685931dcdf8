/** Replaces placeholders such as "{{task_name}}". A placeholder without a value stays in the text. */
export const fillPlaceholders = (text: string, getValue: (token: string) => string | undefined): string =>
  text.replace(/\{\{(\w+)\}\}/g, (placeholder, token: string) => getValue(token) ?? placeholder);
