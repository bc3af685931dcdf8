/** Puts values in place of "{{task_name}}" and its like. What has none stays as it was typed. */
export const fillPlaceholders = (text: string, valueFor: (token: string) => string | undefined): string =>
  text.replace(/\{\{(\w+)\}\}/g, (typed, token: string) => valueFor(token) ?? typed);
