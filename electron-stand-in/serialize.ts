// The main process and the page exchange values as text. Both functions also run in the page, which gets them as source
// text, so they can't use anything that is defined outside them.

/**
 * Converts a value to JSON. Values that JSON doesn't support, such as dates, become `{ $clone: type, content }`. If there
 * are any, the text starts with "*", otherwise with a space.
 */
export function serialize(value: unknown): string {
  let hasEncodedValues = false;
  const encodeValue = (type: string, content?: unknown) => {
    hasEncodedValues = true;
    return { $clone: type, content };
  };
  const encodeBase64 = (array: Uint8Array) =>
    typeof Buffer === "undefined"
      ? (array as Uint8Array & { toBase64(): string }).toBase64()
      : Buffer.from(array.buffer, array.byteOffset, array.byteLength).toString("base64");
  const toJsonValue = (value: unknown): unknown => {
    if (typeof value === "string" || typeof value === "boolean" || value === null) return value;
    if (typeof value === "number")
      return Number.isFinite(value) ? value : encodeValue("number", String(value));
    if (value === undefined) return encodeValue("undefined");
    if (typeof value === "bigint") return encodeValue("bigint", String(value));
    if (typeof value !== "object" || value instanceof Promise)
      throw new Error("An object could not be cloned.");
    if (value instanceof Date) return encodeValue("date", value.getTime());
    if (value instanceof Error) return encodeValue("error", [value.name, value.message]);
    if (value instanceof Map) return encodeValue("map", [...value].map(toJsonValue));
    if (value instanceof Set) return encodeValue("set", [...value].map(toJsonValue));
    if (value instanceof ArrayBuffer) return encodeValue("buffer", encodeBase64(new Uint8Array(value)));
    if (value instanceof Uint8Array) return encodeValue("bytes", encodeBase64(value));
    if (Array.isArray(value)) return value.map(toJsonValue);
    // Refuses elements, files and other built-in objects.
    if (Object.prototype.toString.call(value) !== "[object Object]")
      throw new Error("An object could not be cloned.");
    // Copies the object only if one of its members must be encoded, which is rare.
    const members = value as Record<string, unknown>;
    let copy: Record<string, unknown> | undefined;
    for (const key of Object.keys(members)) {
      const member = toJsonValue(members[key]);
      if (member === members[key]) continue;
      copy ??= { ...members };
      copy[key] = member;
    }
    return copy ?? value;
  };
  const text = JSON.stringify(toJsonValue(value));
  return (hasEncodedValues ? "*" : " ") + text;
}

export function deserialize(text: string): unknown {
  const value = JSON.parse(text.slice(1));
  if (text[0] === " ") return value;
  const decodeBase64 = (content: string) =>
    typeof Buffer === "undefined"
      ? (Uint8Array as unknown as { fromBase64(text: string): Uint8Array }).fromBase64(content)
      : new Uint8Array(Buffer.from(content, "base64"));
  const fromJsonValue = (value: unknown): unknown => {
    if (typeof value !== "object" || value === null) return value;
    if (Array.isArray(value)) return value.map(fromJsonValue);
    const { $clone, content } = value as { $clone?: string; content?: never };
    switch ($clone) {
      case undefined:
        return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, fromJsonValue(member)]));
      case "number":
        return Number(content);
      case "bigint":
        return BigInt(content!);
      case "date":
        return new Date(content!);
      case "error":
        return Object.assign(new Error(content![1]), { name: content![0] });
      case "map":
        return new Map(fromJsonValue(content) as [unknown, unknown][]);
      case "set":
        return new Set(fromJsonValue(content) as unknown[]);
      case "buffer":
        return decodeBase64(content!).buffer;
      case "bytes":
        return decodeBase64(content!);
      default:
        return undefined;
    }
  };
  return fromJsonValue(value);
}
