import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { Store } from "./store";

test("lists match the database after any number of changes, rollbacks and deletions", () => {
  const folder = mkdtempSync(join(tmpdir(), "kavlo-store-"));
  const store = new Store(folder);
  const firm = store.firm("rao", { id: null, now: () => "" });
  let seed = 7;
  const randomNumber = (sides: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % sides;
  };
  const change = () => {
    const id = String(randomNumber(6));
    const action = randomNumber(4);
    if (action === 0) firm.deletePermanently("notes", id);
    else if (action === 1) firm.softDelete("notes", { id, blocks: [] });
    else firm.write("notes", { id, blocks: [{ id, type: "paragraph", text: String(seed) }] });
    // Pages are always read from the database, not from the cache.
    expect(firm.list("notes")).toEqual(store.read("notes", "rao", {}, { limit: 9 }));
  };
  const rollbackError = new Error("No.");
  const attempt = (run: () => void) => {
    try {
      firm.runInTransaction(run);
    } catch (error) {
      expect(error).toBe(rollbackError);
    }
  };
  const changeOrFail = () => {
    change();
    change();
    if (randomNumber(2) === 0) throw rollbackError;
  };
  for (let step = 0; step < 50; step++) {
    attempt(changeOrFail);
    attempt(() => {
      attempt(changeOrFail);
      changeOrFail();
    });
    change();
  }
  store.close();
  rmSync(folder, { recursive: true });
});
