// Imported before all else, which an older Node may not even load.
const [major, minor] = process.versions.node.split(".").map(Number);
// Electron's installer requires an ES module, which these versions were the first to allow.
const isFit = major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19);
if (!isFit) {
  console.error(`\nKavlo needs Node 22.12 or newer, or 20.19 or a later 20; this is ${process.version}.\n`);
  process.exit(1);
}
