import { type ChildProcess, spawn } from "node:child_process";
import { EventEmitter } from "node:events";
import { createInterface } from "node:readline";
import type { Readable, Writable } from "node:stream";
import type { CDPSession } from "playwright";
import { CHROMIUM_INSTRUCTIONS, findChromium, hasDisplay } from "./machine.mjs";

/** Sends commands to Chromium's browser process or to one page, and receives their events. */
export type DevTools = Pick<CDPSession, "send" | "on" | "off"> & Pick<EventEmitter, "removeAllListeners">;

interface DevToolsMessage {
  id?: number;
  sessionId?: string;
  method: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
}

function findChromiumOrThrow(): string {
  const program = findChromium();
  if (program) return program;
  throw new Error(`Chromium was not found: ${CHROMIUM_INSTRUCTIONS}.`);
}

/** Chromium's process, controlled through two pipes. It exits automatically when this process does. */
export class Chromium {
  readonly devTools: DevTools;
  readonly exited: Promise<void>;
  readonly #program = findChromiumOrThrow();
  readonly #switches: string[];
  readonly #process: ChildProcess;
  readonly #sessions = new Map<string | undefined, EventEmitter>();
  readonly #pendingCommands = new Map<
    number,
    { method: string; resolve(result: unknown): void; reject(error: Error): void }
  >();
  #lastCommandId = 0;
  #lastWindowNumber = 0;

  constructor(profile: string, switches: string[]) {
    this.#switches = [
      `--user-data-dir=${profile}`,
      "--no-first-run",
      "--no-default-browser-check",
      "--allow-file-access-from-files",
      "--autoplay-policy=no-user-gesture-required",
      // A page with changed headers comes from the stand-in and not from the network. Chromium would refuse its
      // connections to the development server on this machine.
      "--disable-features=LocalNetworkAccessChecks",
      ...(process.getuid?.() === 0 ? ["--no-sandbox", "--test-type"] : []),
      ...(hasDisplay ? [] : ["--headless=new"]),
      ...switches,
    ];
    this.#process = this.#startProcess("--silent-launch", "--no-startup-window");
    const lastOutputLines: string[] = [];
    this.exited = new Promise((resolve) => {
      this.#process.once("close", () => resolve());
      this.#process.once("error", ({ message }) => lastOutputLines.push(message));
    });
    this.exited.then(() => {
      const error = new Error(["Chromium has exited.", ...lastOutputLines].join("\n"));
      for (const { reject } of this.#pendingCommands.values()) reject(error);
      this.#pendingCommands.clear();
    });
    // Writing fails after Chromium has exited. The code above rejects the command.
    this.#process.stdio[3]?.on("error", () => {});
    this.#readMessages(this.#process.stdio[4] as Readable);
    // Playwright reads the debugging address from the output. Other lines are only shown if Chromium exits too early.
    createInterface({ input: this.#process.stderr! }).on("line", (line) => {
      if (line.startsWith("DevTools listening")) console.error(line);
      else if (lastOutputLines.push(line) > 20) lastOutputLines.shift();
    });
    this.devTools = this.getSession(undefined);
  }

  #startProcess(...args: string[]): ChildProcess {
    return spawn(this.#program, [...this.#switches, "--remote-debugging-pipe", ...args], {
      stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"],
      // British English has the same date format as India.
      env: { ...process.env, LANGUAGE: "en_GB" },
    });
  }

  /** Opens an empty page in a new window. Returns its target id. */
  async openPage(): Promise<string> {
    if (hasDisplay) return this.#openAppWindow();
    const { targetId } = await this.devTools.send("Target.createTarget", {
      url: "about:blank",
      newWindow: true,
    });
    return targetId;
  }

  /**
   * Opens a window without tabs, and returns the target id of its page. DevTools has no command for this, so Chromium is
   * started again with the same profile. The second process passes the URL to the running one, and the new window is found
   * by this URL.
   */
  #openAppWindow(): Promise<string> {
    const url = `data:text/html,${++this.#lastWindowNumber}`;
    return new Promise((resolve) => {
      const checkTarget = ({
        targetInfo,
      }: {
        targetInfo: { targetId: string; url: string; type: string };
      }) => {
        if (targetInfo.url !== url || targetInfo.type !== "page") return;
        this.devTools.off("Target.targetCreated", checkTarget);
        this.devTools.off("Target.targetInfoChanged", checkTarget);
        resolve(targetInfo.targetId);
      };
      this.devTools.on("Target.targetCreated", checkTarget);
      this.devTools.on("Target.targetInfoChanged", checkTarget);
      this.#startProcess(`--app=${url}`);
    });
  }

  /** Connects to a page. */
  async attach(targetId: string): Promise<DevTools> {
    const { sessionId } = await this.devTools.send("Target.attachToTarget", { targetId, flatten: true });
    return this.getSession(sessionId);
  }

  kill(): void {
    this.#process.kill("SIGKILL");
  }

  /** Returns the connection to a page or frame, or to the browser process if the id is undefined. */
  getSession(sessionId: string | undefined): DevTools {
    const emitter = this.#sessions.get(sessionId) ?? new EventEmitter();
    this.#sessions.set(sessionId, emitter);
    const send = (method: string, params: unknown = {}) => this.#send(method, params, sessionId);
    return Object.assign(emitter, { send }) as unknown as DevTools;
  }

  #send(method: string, params: unknown, sessionId: string | undefined): Promise<unknown> {
    const id = ++this.#lastCommandId;
    return new Promise((resolve, reject) => {
      this.#pendingCommands.set(id, { method, resolve, reject });
      (this.#process.stdio[3] as Writable).write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  /** Messages end with a zero byte. A large message arrives in many chunks, which are only joined at its end. */
  #readMessages(input: Readable): void {
    let chunks: Buffer[] = [];
    input.on("data", (chunk: Buffer) => {
      let start = 0;
      for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
        const message = Buffer.concat([...chunks, chunk.subarray(start, end)]).toString();
        // In a microtask, because an error in a listener would otherwise end this loop and lose the next messages.
        queueMicrotask(() => this.#handleMessage(JSON.parse(message)));
        chunks = [];
        start = end + 1;
      }
      chunks.push(chunk.subarray(start));
    });
  }

  #handleMessage({ id, sessionId, method, params, result, error }: DevToolsMessage): void {
    if (id === undefined) {
      this.#sessions.get(sessionId)?.emit(method, params);
      return;
    }
    const command = this.#pendingCommands.get(id);
    this.#pendingCommands.delete(id);
    if (error) command?.reject(new Error(`${command.method}: ${error.message}`));
    else command?.resolve(result);
  }
}
