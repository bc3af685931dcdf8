import { chmodSync, mkdtempSync, readdirSync, rmSync, statSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startTestServer } from "@server/testing";
import { afterAll, expect, test } from "vitest";

const dataFolder = mkdtempSync(join(tmpdir(), "kavlo-open-"));
afterAll(() => rmSync(dataFolder, { recursive: true }));
chmodSync(dataFolder, 0o755);
await startTestServer({ dataFolder });

test("only its owner can read what the server keeps, also in a folder that was open", () => {
  const kept = readdirSync(dataFolder);
  expect(kept).toContain("kavlo.db");
  for (const name of [".", ...kept]) {
    expect([name, statSync(join(dataFolder, name)).mode & 0o077]).toEqual([name, 0]);
  }
});
