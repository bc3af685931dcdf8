/**
 * Loaded into Electron's installer: a download may take its time as long as something arrives, and shows how far it is.
 */
const PATIENCE_MS = 20_000;
const { fetch } = globalThis;

globalThis.fetch = async (address, options) => {
  const silence = new AbortController();
  const giveUp = () => silence.abort(new Error(`no answer within ${PATIENCE_MS / 1000} seconds`));
  // It keeps nothing alive, and to end what has ended does no harm: so nobody has to clear it.
  const patience = setTimeout(giveUp, PATIENCE_MS).unref();
  let arrived = 0;
  try {
    const response = await fetch(address, { ...options, signal: silence.signal });
    // The installer reads from it what was asked for.
    if (!response.ok) return response;
    const size = Number(response.headers.get("content-length"));
    const watched = new TransformStream({
      transform(chunk, controller) {
        patience.refresh();
        arrived += chunk.length;
        if (process.stdout.isTTY && size) process.stdout.write(`\r${Math.floor((100 * arrived) / size)} %`);
        controller.enqueue(chunk);
      },
      flush() {
        if (process.stdout.isTTY) process.stdout.write("\r\x1b[K");
      },
    });
    return new Response(response.body?.pipeThrough(watched), response);
  } catch (error) {
    // What went wrong stands in the cause, or, of a server with several addresses, in one for each; the installer prints
    // the message alone.
    const cause = error instanceof Error && error.cause instanceof Error ? error.cause : error;
    throw cause instanceof AggregateError ? cause.errors[0] : cause;
  }
};
