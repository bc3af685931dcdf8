import { expect, it } from "vitest";
import type { Shape } from "./fields";
import { operationRegistry } from "./registry";

const sent = (operation: string, payload: unknown) => operationRegistry.get(operation)?.input.parse(payload);

it("lets a setting be set to nothing", () => {
  expect(sent("settings.set", { key: "holidays", scope: "tenant" })).toStrictEqual({
    key: "holidays",
    scope: "tenant",
  });
});

it("fills nothing in that the caller of an update left out", () => {
  const updates = [...operationRegistry.values()].filter(({ id }) => /\.update[A-Z]?/.test(id));
  const filledIn = updates.flatMap((operation) =>
    Object.entries((operation.input as Shape & { shape: Record<string, Shape> }).shape)
      .filter(([, field]) => field.safeParse(undefined).data !== undefined)
      .map(([field]) => `${operation.id}: ${field}`),
  );
  expect(updates.length).toBeGreaterThan(0);
  expect(filledIn).toEqual([]);
});
