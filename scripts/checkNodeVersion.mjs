// The scripts import this file first, because an older Node can't load the other files.
const [major, minor] = process.versions.node.split(".").map(Number);
// Electron's installer calls `require` for an ES module, which older versions don't support.
const isSupported = major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19);
if (!isSupported) {
  console.error(
    `\nKavlo needs Node 22.12 or newer, or Node 20.19 or a later version of Node 20. This is Node ${process.version}.\n`,
  );
  process.exit(1);
}
