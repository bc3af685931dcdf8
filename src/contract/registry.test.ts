import { expect, it } from "vitest";
import type { Shape } from "./fields";
import { operationRegistry } from "./registry";

const id = "0190a0b0-1234-7000-8000-00000000000a";
const sent = (operation: string, payload: unknown) => operationRegistry.get(operation)?.input.parse(payload);

it("lets a setting be set to nothing", () => {
  expect(sent("settings.set", { key: "holidays", scope: "tenant" })).toStrictEqual({
    key: "holidays",
    scope: "tenant",
  });
});

it("sends of an update what the caller named, and nothing else", () => {
  expect(sent("clients.update", { id, businessName: "Asha & Co" })).toStrictEqual({
    id,
    businessName: "Asha & Co",
  });

  const updates = [...operationRegistry.values()].filter(({ id }) => /\.update[A-Z]?/.test(id));
  const filledIn = updates.flatMap((operation) =>
    Object.entries((operation.input as Shape & { shape: Record<string, Shape> }).shape)
      .filter(([, field]) => field.safeParse(undefined).data !== undefined)
      .map(([field]) => `${operation.id}: ${field}`),
  );
  expect(updates.length).toBeGreaterThan(0);
  expect(filledIn).toEqual([]);
});
