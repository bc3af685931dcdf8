import { getHeapStatistics } from "node:v8";

/** The memory limit at which Node.js ends the server. */
export const MAX_HEAP_BYTES = getHeapStatistics().heap_size_limit;

/**
 * A cache with a limited total size. To make room, it removes the values that haven't been set for the longest time.
 */
export class LruCache<Key, Value> {
  /** In the order in which the values were set, the latest at the end. */
  readonly #entries = new Map<Key, { value: Value; size: number }>();
  size = 0;

  constructor(readonly maxSize: number) {}

  get(key: Key): Value | undefined {
    return this.#entries.get(key)?.value;
  }

  /**
   * Call it again after each use, so that the value stays in the cache. A value that is larger than the whole cache
   * isn't stored.
   */
  set(key: Key, value: Value, size: number): void {
    this.delete(key);
    if (size > this.maxSize) return;
    this.#entries.set(key, { value, size });
    this.size += size;
    for (const oldestKey of this.#entries.keys()) {
      if (this.size <= this.maxSize) return;
      this.delete(oldestKey);
    }
  }

  delete(key: Key): void {
    this.size -= this.#entries.get(key)?.size ?? 0;
    this.#entries.delete(key);
  }
}
