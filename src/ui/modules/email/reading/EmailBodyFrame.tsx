import { useCallback, useEffect, useRef, useState } from "react";
import { emailHttpSource } from "@/ui/data/email";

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
  img[src^="attachment:"] { content: url("data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='240' height='160'%3E%3Crect width='240' height='160' rx='8' fill='%23eceef1'/%3E%3C/svg%3E"); }
  table { max-width: 100%; }
  a { color: inherit; }
</style>
<body>`;

const FIRST_HEIGHT = 120;
const LEAST_HEIGHT = 80;
/** Pictures that come late make it higher. */
const MEASURED_AFTER_MS = [200, 600, 1500];

/** What stands at the place of a picture that was too large to come with the text. */
const LATER = /^attachment:(\d+)$/;
/** A mail can show one picture a thousand times. */
const MOST_PLACES = 50;

interface EmailBodyFrameProps {
  messageId: string;
  html: string;
}

/** A mail as its sender laid it out, in a frame where nothing of it can run or lead the app elsewhere. */
export function EmailBodyFrame({ messageId, html }: EmailBodyFrameProps) {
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

  /** Fetches the large pictures, one after another, as long as the mail is shown. */
  async function fetchPictures() {
    const page = frame.current?.contentDocument;
    const places = [...(page?.images ?? [])].filter(({ src }) => LATER.test(src));
    for (const place of places.slice(0, MOST_PLACES)) {
      if (frame.current?.contentDocument !== page) return;
      const index = Number(LATER.exec(place.src)![1]);
      try {
        const { contentType, base64Data } = await emailHttpSource.getAttachment(messageId, index);
        place.src = `data:${contentType};base64,${base64Data}`;
        await place.decode();
      } catch {
        // What doesn't come can still be saved: it is among the attachments.
      }
      settle();
    }
  }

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
        onLoad={() => {
          settle();
          void fetchPictures();
        }}
        className="block size-full"
      />
    </div>
  );
}
