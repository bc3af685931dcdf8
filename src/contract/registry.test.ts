import { expect, it } from "vitest";
import type { Schema } from "./fields";
import { operationRegistry } from "./registry";

const parseInput = (operationId: string, payload: unknown) =>
  operationRegistry.get(operationId)?.input.parse(payload);

it("a setting can be saved without a value", () => {
  expect(parseInput("settings.set", { key: "holidays", scope: "tenant" })).toStrictEqual({
    key: "holidays",
    scope: "tenant",
  });
});

it("the inputs of updates have no default values", () => {
  const updates = [...operationRegistry.values()].filter(({ id }) => /\.update[A-Z]?/.test(id));
  const fieldsWithDefault = updates.flatMap((operation) =>
    Object.entries((operation.input as Schema & { shape: Record<string, Schema> }).shape)
      .filter(([, field]) => field.safeParse(undefined).data !== undefined)
      .map(([field]) => `${operation.id}: ${field}`),
  );
  expect(updates.length).toBeGreaterThan(0);
  expect(fieldsWithDefault).toEqual([]);
});
