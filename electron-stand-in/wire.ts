/**
 * What a channel carries, as text. These functions also run in the page, where they arrive as their own source:
 * nothing outside them may be used.
 */

/** Structured clones as JSON; what JSON doesn't know is marked, and the first letter tells whether there is any. */
export function pack(value: unknown): string {
  let marks = false;
  const mark = (type: string, content?: unknown) => {
    marks = true;
    return { $clone: type, content };
  };
  const bytes = (array: Uint8Array) =>
    typeof Buffer === "undefined"
      ? (array as Uint8Array & { toBase64(): string }).toBase64()
      : Buffer.from(array.buffer, array.byteOffset, array.byteLength).toString("base64");
  const plain = (value: unknown): unknown => {
    if (typeof value === "string" || typeof value === "boolean" || value === null) return value;
    if (typeof value === "number") return Number.isFinite(value) ? value : mark("number", String(value));
    if (value === undefined) return mark("undefined");
    if (typeof value === "bigint") return mark("bigint", String(value));
    if (typeof value !== "object" || value instanceof Promise)
      throw new Error("An object could not be cloned.");
    if (value instanceof Date) return mark("date", value.getTime());
    if (value instanceof Error) return mark("error", [value.name, value.message]);
    if (value instanceof Map) return mark("map", [...value].map(plain));
    if (value instanceof Set) return mark("set", [...value].map(plain));
    if (value instanceof ArrayBuffer) return mark("buffer", bytes(new Uint8Array(value)));
    if (value instanceof Uint8Array) return mark("bytes", bytes(value));
    if (Array.isArray(value)) return value.map(plain);
    // What belongs to the page itself: an element, a file.
    if (Object.prototype.toString.call(value) !== "[object Object]")
      throw new Error("An object could not be cloned.");
    // Most objects hold nothing to mark: they are copied only when one member is.
    const members = value as Record<string, unknown>;
    let copy: Record<string, unknown> | undefined;
    for (const key of Object.keys(members)) {
      const member = plain(members[key]);
      if (member === members[key]) continue;
      copy ??= { ...members };
      copy[key] = member;
    }
    return copy ?? value;
  };
  const text = JSON.stringify(plain(value));
  return (marks ? "*" : " ") + text;
}

export function unpack(text: string): unknown {
  const value = JSON.parse(text.slice(1));
  if (text[0] === " ") return value;
  const bytes = (content: string) =>
    typeof Buffer === "undefined"
      ? (Uint8Array as unknown as { fromBase64(text: string): Uint8Array }).fromBase64(content)
      : new Uint8Array(Buffer.from(content, "base64"));
  const real = (value: unknown): unknown => {
    if (typeof value !== "object" || value === null) return value;
    if (Array.isArray(value)) return value.map(real);
    const { $clone, content } = value as { $clone?: string; content?: never };
    switch ($clone) {
      case undefined:
        return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, real(member)]));
      case "number":
        return Number(content);
      case "bigint":
        return BigInt(content!);
      case "date":
        return new Date(content!);
      case "error":
        return Object.assign(new Error(content![1]), { name: content![0] });
      case "map":
        return new Map(real(content) as [unknown, unknown][]);
      case "set":
        return new Set(real(content) as unknown[]);
      case "buffer":
        return bytes(content!).buffer;
      case "bytes":
        return bytes(content!);
      default:
        return undefined;
    }
  };
  return real(value);
}
