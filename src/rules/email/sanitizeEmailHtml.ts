/** These elements are copied with their content. */
const ALLOWED_TAGS = new Set(
  (
    "a abbr b blockquote br caption center code col colgroup dd del div dl dt em font h1 h2 h3 h4 h5 h6 hr i img ins " +
    "li ol p pre q s small span strike strong sub sup table tbody td tfoot th thead tr u ul"
  ).split(" "),
);

/** These elements are removed with their content. Of all other elements, only the content is copied. */
const DROP_WITH_CONTENT = new Set(
  (
    "script style iframe frame frameset object embed applet noscript template svg math link meta base head title " +
    "form textarea select button input"
  ).split(" "),
);

const ALLOWED_ATTRS = new Set(
  (
    "href src alt title width height align valign colspan rowspan cellpadding cellspacing border bgcolor color face " +
    "size style dir lang"
  ).split(" "),
);

const SAFE_URL = /^(https?:|mailto:|cid:|#)/i;
const SAFE_IMG_URL = /^(https:|cid:|data:image\/(png|gif|jpg|jpeg|webp);base64,)/i;
const SAFE_FUNCTION = /^(rgba?|hsla?|hwb|lab|lch|oklab|oklch|color|color-mix|calc)$/i;

/**
 * Returns a style, or undefined if it could load a file. Loading a file from a network path would send the user's
 * Windows sign-in to the mail's sender. Only CSS functions can load files, and a backslash could hide their names.
 */
export function cleanStyle(value: string): string | undefined {
  // The lookbehind makes the pattern try each word only once. Otherwise a very long word would block the window.
  const functions = [...value.matchAll(/(?<![\w-])(-*\w[\w-]*)\s*\(/g)];
  const isSafe = functions.every(([, name]) => SAFE_FUNCTION.test(name));
  return isSafe && !/\\|javascript:|vbscript:/i.test(value) ? value : undefined;
}

function cleanAttribute(tag: string, name: string, value: string): string | undefined {
  if (!ALLOWED_ATTRS.has(name)) return undefined;
  if (name === "href") return SAFE_URL.test(value) ? value : undefined;
  if (name === "src") return tag === "img" && SAFE_IMG_URL.test(value) ? value : undefined;
  return name === "style" ? cleanStyle(value) : value;
}

function copyClean(source: Element, target: Element, doc: Document): void {
  for (const node of source.childNodes) {
    if (node.nodeType === Node.TEXT_NODE) target.append(doc.createTextNode(node.nodeValue ?? ""));
    if (node.nodeType !== Node.ELEMENT_NODE) continue;
    const element = node as Element;
    const tag = element.tagName.toLowerCase();
    // The server replaces images that are too large with "attachment:" references, which would show as empty frames.
    if (DROP_WITH_CONTENT.has(tag) || element.getAttribute("src")?.startsWith("attachment:")) continue;
    if (!ALLOWED_TAGS.has(tag)) {
      copyClean(element, target, doc);
      continue;
    }
    const copy = doc.createElement(tag);
    for (const attribute of element.attributes) {
      const name = attribute.name.toLowerCase();
      const value = cleanAttribute(tag, name, attribute.value.trim());
      if (value !== undefined) copy.setAttribute(name, value);
    }
    if (tag === "a") {
      copy.setAttribute("target", "_blank");
      copy.setAttribute("rel", "noopener noreferrer");
    }
    copyClean(element, copy, doc);
    target.append(copy);
  }
}

/**
 * Removes everything dangerous from a mail's HTML, so that the app can show, quote and forward it. The HTML is parsed
 * in documents that are never shown, so no script runs and no image loads.
 */
export function sanitizeEmailHtml(html: string): string {
  const { body } = new DOMParser().parseFromString(html, "text/html");
  const doc = document.implementation.createHTMLDocument("");
  const container = doc.createElement("div");
  copyClean(body, container, doc);
  return container.innerHTML;
}
