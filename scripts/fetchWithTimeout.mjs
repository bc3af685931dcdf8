// Node loads this file before Electron's installer, which then downloads with a timeout and shows the progress.

/** The longest pause in which no data arrives. The whole download may take longer. */
const TIMEOUT_MS = 20_000;
const { fetch } = globalThis;

globalThis.fetch = async (address, options) => {
  const controller = new AbortController();
  const abort = () => controller.abort(new Error(`no answer within ${TIMEOUT_MS / 1000} seconds`));
  const timeout = setTimeout(abort, TIMEOUT_MS).unref();
  let receivedBytes = 0;
  try {
    const response = await fetch(address, { ...options, signal: controller.signal });
    // The installer handles error responses itself.
    if (!response.ok) return response;
    const size = Number(response.headers.get("content-length"));
    const progressStream = new TransformStream({
      transform(chunk, output) {
        timeout.refresh();
        receivedBytes += chunk.length;
        if (process.stdout.isTTY && size)
          process.stdout.write(`\r${Math.floor((100 * receivedBytes) / size)} %`);
        output.enqueue(chunk);
      },
      flush() {
        if (process.stdout.isTTY) process.stdout.write("\r\x1b[K");
      },
    });
    return new Response(response.body?.pipeThrough(progressStream), response);
  } catch (error) {
    // The installer only prints the error's message, but the reason is in its cause. If the server has several IP
    // addresses, the cause contains an error for each of them.
    const cause = error instanceof Error && error.cause instanceof Error ? error.cause : error;
    throw cause instanceof AggregateError ? cause.errors[0] : cause;
  }
};
