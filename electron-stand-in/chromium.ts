import { type ChildProcess, spawn } from "node:child_process";
import { EventEmitter } from "node:events";
import { createInterface } from "node:readline";
import type { Readable, Writable } from "node:stream";
import type { CDPSession } from "playwright";
import { CHROMIUM_INSTRUCTIONS, findChromium, hasDisplay } from "./machine.mjs";

/** Commands and events of Chromium as a whole, or of one of its pages. */
export type DevTools = Pick<CDPSession, "send" | "on" | "off"> & Pick<EventEmitter, "removeAllListeners">;

interface Message {
  id?: number;
  sessionId?: string;
  method: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
}

function chromiumFile(): string {
  const file = findChromium();
  if (file) return file;
  throw new Error(`Chromium was not found: ${CHROMIUM_INSTRUCTIONS}.`);
}

/** Chromium, driven over a pair of pipes: it ends by itself when this process does. */
export class Chromium {
  readonly devTools: DevTools;
  readonly ended: Promise<void>;
  readonly #file = chromiumFile();
  readonly #switches: string[];
  readonly #process: ChildProcess;
  readonly #sessions = new Map<string | undefined, EventEmitter>();
  readonly #waiting = new Map<
    number,
    { method: string; done(result: unknown): void; fail(error: Error): void }
  >();
  #lastId = 0;
  #lastWindow = 0;

  constructor(profile: string, switches: string[]) {
    this.#switches = [
      `--user-data-dir=${profile}`,
      "--no-first-run",
      "--no-default-browser-check",
      "--allow-file-access-from-files",
      "--autoplay-policy=no-user-gesture-required",
      // A page whose headers were changed counts as a stranger's, which may not reach the server that it came from.
      "--disable-features=LocalNetworkAccessChecks",
      ...(process.getuid?.() === 0 ? ["--no-sandbox", "--test-type"] : []),
      ...(hasDisplay ? [] : ["--headless=new"]),
      ...switches,
    ];
    this.#process = this.#start("--silent-launch", "--no-startup-window");
    const said: string[] = [];
    this.ended = new Promise((resolve) => {
      this.#process.once("close", () => resolve());
      this.#process.once("error", ({ message }) => said.push(message));
    });
    this.ended.then(() => {
      const error = new Error(["Chromium has ended.", ...said].join("\n"));
      for (const { fail } of this.#waiting.values()) fail(error);
      this.#waiting.clear();
    });
    // A write after its end fails; the command that wrote is told above.
    this.#process.stdio[3]?.on("error", () => {});
    this.#listen(this.#process.stdio[4] as Readable);
    // Most of what Chromium says concerns nobody while it runs, but a test's driver reads the debugging address.
    createInterface({ input: this.#process.stderr! }).on("line", (line) => {
      if (line.startsWith("DevTools listening")) console.error(line);
      else if (said.push(line) > 20) said.shift();
    });
    this.devTools = this.session(undefined);
  }

  #start(...args: string[]): ChildProcess {
    return spawn(this.#file, [...this.#switches, "--remote-debugging-pipe", ...args], {
      stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"],
      // Dates are typed and read as in India.
      env: { ...process.env, LANGUAGE: "en_GB" },
    });
  }

  /** Opens an empty page in a window of its own and tells its name. */
  async openPage(): Promise<string> {
    if (hasDisplay) return this.#openAppWindow();
    const { targetId } = await this.devTools.send("Target.createTarget", {
      url: "about:blank",
      newWindow: true,
    });
    return targetId;
  }

  /**
   * A window without tabs: only a second start with the same profile opens one. It hands its address to the
   * running Chromium, and by that address the window is found.
   */
  #openAppWindow(): Promise<string> {
    const url = `data:text/html,${++this.#lastWindow}`;
    return new Promise((resolve) => {
      const look = ({ targetInfo }: { targetInfo: { targetId: string; url: string; type: string } }) => {
        if (targetInfo.url !== url || targetInfo.type !== "page") return;
        this.devTools.off("Target.targetCreated", look);
        this.devTools.off("Target.targetInfoChanged", look);
        resolve(targetInfo.targetId);
      };
      this.devTools.on("Target.targetCreated", look);
      this.devTools.on("Target.targetInfoChanged", look);
      this.#start(`--app=${url}`);
    });
  }

  /** Commands and events of one page. */
  async attach(targetId: string): Promise<DevTools> {
    const { sessionId } = await this.devTools.send("Target.attachToTarget", { targetId, flatten: true });
    return this.session(sessionId);
  }

  kill(): void {
    this.#process.kill("SIGKILL");
  }

  session(sessionId: string | undefined): DevTools {
    const events = this.#sessions.get(sessionId) ?? new EventEmitter();
    this.#sessions.set(sessionId, events);
    const send = (method: string, params: unknown = {}) => this.#send(method, params, sessionId);
    return Object.assign(events, { send }) as unknown as DevTools;
  }

  #send(method: string, params: unknown, sessionId: string | undefined): Promise<unknown> {
    const id = ++this.#lastId;
    return new Promise((done, fail) => {
      this.#waiting.set(id, { method, done, fail });
      (this.#process.stdio[3] as Writable).write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  /** Messages end with a zero byte. Large ones come in many pieces, which are joined once. */
  #listen(input: Readable): void {
    let pieces: Buffer[] = [];
    input.on("data", (chunk: Buffer) => {
      let start = 0;
      for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
        const message = Buffer.concat([...pieces, chunk.subarray(start, end)]).toString();
        // On its own, so that a fault in the host's answer to one message doesn't cost the next ones.
        queueMicrotask(() => this.#receive(JSON.parse(message)));
        pieces = [];
        start = end + 1;
      }
      pieces.push(chunk.subarray(start));
    });
  }

  #receive({ id, sessionId, method, params, result, error }: Message): void {
    if (id === undefined) {
      this.#sessions.get(sessionId)?.emit(method, params);
      return;
    }
    const waiting = this.#waiting.get(id);
    this.#waiting.delete(id);
    if (error) waiting?.fail(new Error(`${waiting.method}: ${error.message}`));
    else waiting?.done(result);
  }
}
