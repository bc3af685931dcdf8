import { startServer } from "./server";
import { readStartSettings } from "./startSettings";

const server = await startServer(readStartSettings(process.env));

for (const signal of ["SIGINT", "SIGTERM"] as const) {
  process.once(signal, () => server.close().then(() => process.exit(0)));
}
