import { getHeapStatistics } from "node:v8";

/** The most memory that Node takes before it ends the server. */
export const MOST_BYTES = getHeapStatistics().heap_size_limit;

/** What may be asked for again. When there is too much of it, what wasn't used for longest goes first. */
export class Recent<Key, Value> {
  /** What was used last stands last. */
  readonly #kept = new Map<Key, { value: Value; size: number }>();
  size = 0;

  constructor(readonly most: number) {}

  get(key: Key): Value | undefined {
    return this.#kept.get(key)?.value;
  }

  /** Keeps it as used just now, with the size that it has by now. What is too large by itself pushes out nothing else. */
  set(key: Key, value: Value, size: number): void {
    this.delete(key);
    if (size > this.most) return;
    this.#kept.set(key, { value, size });
    this.size += size;
    for (const unused of this.#kept.keys()) {
      if (this.size <= this.most) return;
      this.delete(unused);
    }
  }

  delete(key: Key): void {
    this.size -= this.#kept.get(key)?.size ?? 0;
    this.#kept.delete(key);
  }
}
