import { boolean, coercedInteger, listOf, object, type Schema, text } from "./fields";

/** The input of paginated lists. */
export const listQuerySchema = object({
  limit: coercedInteger({ min: 1, max: 200 }).default(50),
  /** The `cursor` from the previous page. Absent for the first page. */
  cursor: text({ max: 500 }).nullable().optional(),
  sort: text({ max: 100 }).optional(),
  q: text({ max: 200 }).optional(),
});

export const paginatedSchema = <Item extends Schema>(itemSchema: Item) =>
  object({ items: listOf(itemSchema), cursor: text().nullable(), hasMore: boolean() });
