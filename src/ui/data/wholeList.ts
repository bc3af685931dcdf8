interface Page<Item> {
  items: Item[];
  cursor: string | null;
  hasMore: boolean;
}

/** The largest page that the server gives. */
export const PAGE_LIMIT = 200;

/** Reads a paged list to its end. */
export async function wholeList<Item>(
  readPage: (place: { limit: number; cursor?: string }) => Promise<Page<Item>>,
): Promise<Item[]> {
  const items: Item[] = [];
  let cursor: string | undefined;
  do {
    const page = await readPage({ limit: PAGE_LIMIT, cursor });
    items.push(...page.items);
    cursor = page.hasMore && page.cursor ? page.cursor : undefined;
  } while (cursor);
  return items;
}
