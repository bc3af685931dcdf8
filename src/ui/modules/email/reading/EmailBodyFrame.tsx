import { useCallback, useEffect, useRef, useState } from "react";

/**
 * Stands before whatever a sender wrote. The app's own policy holds in the frame too, but lets it load files of this
 * machine, and on Windows an address such as "file://host/…" signs the user in at a stranger's server.
 */
const HEAD = `<!doctype html>
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; img-src data: https:; style-src 'unsafe-inline'">
<meta charset="utf-8">
<base target="_blank">
<style>
  html { overflow-x: auto; }
  html, body { margin: 0; }
  body { font: 12.5px/1.5 "Segoe UI", system-ui, sans-serif; overflow-wrap: break-word; }
  img { max-width: 100%; height: auto; }
  table { max-width: 100%; }
  a { color: inherit; }
</style>
<body>`;

const FIRST_HEIGHT = 120;
const LEAST_HEIGHT = 80;
/** Pictures that come late make it higher. */
const MEASURED_AFTER_MS = [200, 600, 1500];

/** A mail as its sender laid it out, in a frame where nothing of it can run or lead the app elsewhere. */
export function EmailBodyFrame({ html }: { html: string }) {
  const frame = useRef<HTMLIFrameElement>(null);
  const [height, setHeight] = useState(FIRST_HEIGHT);

  const settle = useCallback(() => {
    const page = frame.current?.contentDocument;
    if (!page?.body) return;
    // A link with a target of its own would open in the mail's place, or nowhere.
    for (const link of page.querySelectorAll("a, area")) link.setAttribute("target", "_blank");
    const { documentElement: root, body } = page;
    // Measured while it is low: what is as high as its window would make it higher each time.
    const { style } = frame.current!;
    style.height = `${LEAST_HEIGHT}px`;
    root.style.overflowY = "hidden";
    const scrollBar = LEAST_HEIGHT - root.clientHeight;
    setHeight(Math.max(root.offsetHeight, body.scrollHeight, LEAST_HEIGHT) + scrollBar);
    root.style.overflowY = "";
    style.height = "";
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another mail is measured anew
  useEffect(() => {
    const timers = MEASURED_AFTER_MS.map((delay) => setTimeout(settle, delay));
    window.addEventListener("resize", settle);
    return () => {
      timers.forEach(clearTimeout);
      window.removeEventListener("resize", settle);
    };
  }, [html, settle]);

  return (
    // It keeps the place meanwhile, so that nothing scrolls.
    <div style={{ height }}>
      <iframe
        ref={frame}
        title="Email content"
        sandbox="allow-same-origin allow-popups"
        srcDoc={HEAD + html}
        onLoad={settle}
        className="block size-full"
      />
    </div>
  );
}
