import { type AddressInfo, createServer, type Socket } from "node:net";
import { afterAll, expect, test } from "vitest";
import { connectToSmtpServer, SmtpSender } from "./smtp";

const sockets: Socket[] = [];
const servers: ReturnType<typeof createServer>[] = [];
afterAll(() => {
  for (const socket of sockets) socket.destroy();
  for (const server of servers) server.close();
});

async function startFakeServer(onConnected: (socket: Socket) => void) {
  const server = createServer((socket) => {
    sockets.push(socket.on("error", () => {}));
    onConnected(socket);
  });
  servers.push(server);
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const { port } = server.address() as AddressInfo;
  return { host: { host: "127.0.0.1", port, secure: false, skipStartTls: true } };
}

test("gives up on a mail server that never finishes its answer", async () => {
  const server = await startFakeServer((socket) => {
    socket.write("220 Hello\r\n");
    const timer = setInterval(() => socket.write("250-Wait\r\n"), 20);
    socket.once("close", () => clearInterval(timer));
  });
  await expect(connectToSmtpServer(server, 100)).rejects.toThrow("Hung up");
});

test("closing the sender cancels a mail even if the mail server hasn't greeted yet", async () => {
  const sender = new SmtpSender();
  const server = await startFakeServer(() => sender.close());
  const mail = { bytes: Buffer.from(""), envelope: { from: "a@rao.example", to: ["b@rao.example"] } };
  const startedAt = Date.now();
  await expect(sender.send(server, { ...mail, messageId: "" })).rejects.toThrow("can't be reached");
  expect(Date.now() - startedAt).toBeLessThan(5000);
});
