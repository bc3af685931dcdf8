import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { Store } from "./store";

test("a list is what is kept, whatever was changed, undone or forgotten since", () => {
  const folder = mkdtempSync(join(tmpdir(), "kavlo-store-"));
  const store = new Store(folder);
  const firm = store.firm("rao", { id: null, now: () => "" });
  let seed = 7;
  const dice = (sides: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % sides;
  };
  const change = () => {
    const id = String(dice(6));
    const way = dice(4);
    if (way === 0) firm.forget("notes", id);
    else if (way === 1) firm.hide("notes", { id, blocks: [] });
    else firm.write("notes", { id, blocks: [{ id, type: "paragraph", text: String(seed) }] });
    // A page is read from the file itself.
    expect(firm.list("notes")).toEqual(store.read("notes", "rao", {}, { limit: 9 }));
  };
  const undone = new Error("No.");
  const attempt = (run: () => void) => {
    try {
      firm.together(run);
    } catch (error) {
      expect(error).toBe(undone);
    }
  };
  const someOrNone = () => {
    change();
    change();
    if (dice(2) === 0) throw undone;
  };
  for (let step = 0; step < 50; step++) {
    attempt(someOrNone);
    attempt(() => {
      attempt(someOrNone);
      someOrNone();
    });
    change();
  }
  store.close();
  rmSync(folder, { recursive: true });
});
