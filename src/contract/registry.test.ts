import { expect, it } from "vitest";
import type { Schema } from "./fields";
import { operationRegistry } from "./registry";

const parseInput = (operationId: string, payload: unknown) =>
  operationRegistry.get(operationId)?.input.parse(payload);

it("accepts a setting without a value", () => {
  expect(parseInput("settings.set", { key: "holidays", scope: "tenant" })).toStrictEqual({
    key: "holidays",
    scope: "tenant",
  });
});

it("has no defaults in the input of updates", () => {
  const updates = [...operationRegistry.values()].filter(({ id }) => /\.update[A-Z]?/.test(id));
  const fieldsWithDefault = updates.flatMap((operation) =>
    Object.entries((operation.input as Schema & { shape: Record<string, Schema> }).shape)
      .filter(([, field]) => field.safeParse(undefined).data !== undefined)
      .map(([field]) => `${operation.id}: ${field}`),
  );
  expect(updates.length).toBeGreaterThan(0);
  expect(fieldsWithDefault).toEqual([]);
});
