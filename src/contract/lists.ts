import { boolean, coercedInteger, listOf, object, type Shape, text } from "./fields";

/** The query of the lists that come page by page. */
export const listQuerySchema = object({
  limit: coercedInteger({ min: 1, max: 200 }).default(50),
  /** The `cursor` of the page before; none for the first page. */
  cursor: text({ max: 500 }).nullable().optional(),
  sort: text({ max: 100 }).optional(),
  q: text({ max: 200 }).optional(),
});

export const paginatedSchema = <Item extends Shape>(item: Item) =>
  object({ items: listOf(item), cursor: text().nullable(), hasMore: boolean() });
