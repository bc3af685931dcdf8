import "./checkNodeVersion.mjs";
import { readFileSync, rmSync } from "node:fs";
import { resolve } from "node:path";
import { run, setUpTests } from "./setup.mjs";

process.chdir(resolve(import.meta.dirname, ".."));
await setUpTests();

/**
 * @param {string} name
 * @param {string} command
 * @param {string[]} args
 */
async function check(name, command, args) {
  const started = performance.now();
  const { code, output } = await run("npx", ["--no-install", command, ...args], { quiet: true });
  const seconds = ((performance.now() - started) / 1000).toFixed(1);
  console.log(`${code === 0 ? "✓" : "✗"} ${name} (${seconds} s)`);
  if (code !== 0) console.log(output);
  return code === 0;
}

const UNIT_RESULTS = "dist/unit-tests.json";
const JOURNEY_RESULTS = "dist/journeys.json";
for (const file of [UNIT_RESULTS, JOURNEY_RESULTS]) rmSync(file, { force: true });
/** @param {string} project @param {string} results */
const createVitestArguments = (project, results) => [
  "run",
  `--project=${project}`,
  "--reporter=default",
  "--reporter=json",
  `--outputFile.json=${results}`,
];

const projects = ["main", "renderer", "server", "tools"];
const checks = await Promise.all([
  ...projects.map((name) => check(`types: ${name}`, "tsc", ["--noEmit", "-p", `tsconfig.${name}.json`])),
  check("lint and format", "biome", ["ci", "--reporter=summary"]),
  check("unused code", "knip", []),
  check("unit tests", "vitest", createVitestArguments("unit", UNIT_RESULTS)),
]);
const build = await run(process.execPath, ["scripts/build.mjs"]);
console.log(build.code === 0 ? "✓ build" : "✗ build");
const canRunJourneys = process.platform !== "win32";
if (!canRunJourneys) console.log("– journeys: skipped, because Electron's stand-in doesn't support Windows");
const journeysPassed =
  build.code === 0 &&
  (!canRunJourneys ||
    (await check("journeys", "vitest", createVitestArguments("journeys", JOURNEY_RESULTS))));

let passed = 0;
let failed = 0;
for (const file of [UNIT_RESULTS, JOURNEY_RESULTS]) {
  try {
    const results = JSON.parse(readFileSync(file, "utf8"));
    passed += results.numPassedTests;
    failed += results.numFailedTests;
    // A test file with an error outside of its tests has no results, but counts as a failure.
    for (const { status, assertionResults } of results.testResults)
      if (status === "failed" && assertionResults.length === 0) failed++;
  } catch {
    // Vitest has crashed before it wrote the results. `check` has already reported this.
  }
}
console.log(`\n${passed} passed, ${failed} failed`);
process.exit(checks.every(Boolean) && journeysPassed ? 0 : 1);
