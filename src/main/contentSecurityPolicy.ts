/**
 * The installed page is a local file. Browsers don't reliably obey the policy's header for files, so the page also
 * has the policy in a meta element (`forMeta`).
 */
export function buildCsp(isDev: boolean, forMeta = false): string {
  const directives = [
    "default-src 'self'",
    // Scanned PDFs are decoded by WebAssembly.
    `script-src 'self' 'wasm-unsafe-eval'${isDev ? " 'unsafe-eval' 'unsafe-inline'" : ""}`,
    "style-src 'self' 'unsafe-inline'",
    // Emails show images from their senders' servers.
    "img-src 'self' data: https:",
    // Voice messages are played from data: URLs.
    "media-src 'self' data:",
    "font-src 'self' data:",
    `connect-src 'self'${isDev ? " ws://localhost:* http://localhost:*" : ""}`,
    // Emails are shown in an iframe with `srcdoc`, which 'none' allows. With 'self', a link in an email could open
    // any file: URL there, even on a stranger's server, because the installed page is a file itself.
    "frame-src 'none'",
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
  ];
  // Browsers ignore this directive in a meta element.
  if (!forMeta) directives.push("frame-ancestors 'none'");
  return directives.join("; ");
}
