import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, expect, test, vi } from "vitest";

vi.mock("electron", () => ({ net: { fetch } }));

let answer: (response: ServerResponse) => void;
const service = createServer((request, response) => {
  if (request.url === "/json/?fields=status,lat,lon") answer(response);
  else response.writeHead(404).end();
});
await new Promise<void>((listening) => service.listen(0, "127.0.0.1", listening));
vi.stubEnv("KAVLO_GEOLOCATION_URL", `http://127.0.0.1:${(service.address() as AddressInfo).port}`);
const { getApproxLocation } = await import("./geolocation");
afterAll(() => void service.closeAllConnections());

test.each<[string, (response: ServerResponse) => void, unknown]>([
  ["a location", (to) => to.end('{"status":"success","lat":0,"lon":72.87}'), { lat: 0, lng: 72.87 }],
  ["a private address", (to) => to.end('{"status":"fail"}'), null],
  ["an incomplete location", (to) => to.end('{"status":"success","lat":19.07}'), null],
  ["too many requests", (to) => to.writeHead(429).end('{"status":"success","lat":1,"lon":1}'), null],
  ["an HTML page instead of JSON", (to) => to.end("<html>"), null],
  ["an answer that never ends", (to) => to.write('{"status":"success",'), null],
])("gets the location or null for %s", async (_case, answers, location) => {
  answer = answers;
  expect(await getApproxLocation()).toEqual(location);
});
