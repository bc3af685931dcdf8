/**
 * What the page may load. The installed page carries the policy in a meta element, because a header isn't
 * reliably obeyed for a page that comes from a file.
 */
export function buildCsp(isDev: boolean, forMeta = false): string {
  const directives = [
    "default-src 'self'",
    // What decodes scanned PDFs is WebAssembly.
    `script-src 'self' 'wasm-unsafe-eval'${isDev ? " 'unsafe-eval' 'unsafe-inline'" : ""}`,
    "style-src 'self' 'unsafe-inline'",
    // Mails show pictures that their senders host.
    "img-src 'self' data: https:",
    // Voice messages play from data addresses.
    "media-src 'self' data:",
    "font-src 'self' data:",
    `connect-src 'self'${isDev ? " ws://localhost:* http://localhost:*" : ""}`,
    // Mail bodies are shown in a frame that is filled from a text. A link in one may lead the frame nowhere: to a page from
    // disk every "file:" address is its own, also one on a stranger's server.
    "frame-src 'none'",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
  ];
  // A meta element can't carry this one.
  if (!forMeta) directives.push("frame-ancestors 'none'");
  return directives.join("; ");
}
