import { startServer } from "./server";
import { readStartSettings } from "./startSettings";

const settings = readStartSettings(process.env);
const server = await startServer(settings).catch((error) => {
  if (error.code !== "EADDRINUSE") throw error;
  console.error(`Port ${settings.port} is taken, perhaps by another Kavlo. KAVLO_PORT names another one.`);
  process.exit(1);
});

if (process.argv.includes("--demo")) {
  const { openDemoFirm, printMessages } = await import("./demo/demoFirm");
  openDemoFirm(server.desk);
  printMessages(server.desk);
}

for (const signal of ["SIGINT", "SIGTERM"] as const) {
  process.once(signal, () => server.close().then(() => process.exit(0)));
}

// Whoever started this as its child learns where it answers.
process.send?.(server.address);
