import { useCallback, useEffect, useRef, useState } from "react";
import { emailHttpSource } from "@/ui/data/email";

/**
 * Inserted before the HTML of each message. The app's own content security policy also applies in the frame, but allows
 * local files. On Windows, loading an address such as "file://host/…" would send the user's credentials to this host.
 */
const HTML_HEAD = `<!doctype html>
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

const INITIAL_HEIGHT_PX = 120;
const MIN_HEIGHT_PX = 80;
/** The height is measured again after these delays, because images may load later. */
const MEASURING_DELAYS_MS = [200, 600, 1500];

/** The source of an image that was too large to be sent with the text. Contains the index of its attachment. */
const LARGE_IMAGE_SRC_RE = /^attachment:(\d+)$/;
/** Limits the work for a message that contains the same image a thousand times. */
const MAX_LARGE_IMAGES = 50;

interface EmailBodyFrameProps {
  messageId: string;
  html: string;
}

/** Shows a message with its own styles. In the frame, it can't run scripts or open another page in the app. */
export function EmailBodyFrame({ messageId, html }: EmailBodyFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const [height, setHeight] = useState(INITIAL_HEIGHT_PX);

  const updateLinksAndHeight = useCallback(() => {
    const frameDocument = frame.current?.contentDocument;
    if (!frameDocument?.body) return;
    // With another target, a link could replace the message, or not open at all.
    for (const link of frameDocument.querySelectorAll("a, area")) link.setAttribute("target", "_blank");
    const { documentElement: root, body } = frameDocument;
    // Measured in a low frame, because content that is as high as the frame would increase the height each time.
    const { style } = frame.current!;
    style.height = `${MIN_HEIGHT_PX}px`;
    root.style.overflowY = "hidden";
    const scrollBar = MIN_HEIGHT_PX - root.clientHeight;
    setHeight(Math.max(root.offsetHeight, body.scrollHeight, MIN_HEIGHT_PX) + scrollBar);
    root.style.overflowY = "";
    style.height = "";
  }, []);

  /** Loads the large images one after another, and stops when another message is shown. */
  async function loadLargeImages() {
    const frameDocument = frame.current?.contentDocument;
    const largeImages = [...(frameDocument?.images ?? [])].filter(({ src }) => LARGE_IMAGE_SRC_RE.test(src));
    for (const image of largeImages.slice(0, MAX_LARGE_IMAGES)) {
      if (frame.current?.contentDocument !== frameDocument) return;
      const index = Number(LARGE_IMAGE_SRC_RE.exec(image.src)![1]);
      try {
        const { contentType, base64Data } = await emailHttpSource.getAttachment(messageId, index);
        image.src = `data:${contentType};base64,${base64Data}`;
        await image.decode();
      } catch {
        // The user can still download the image, because it is also shown as an attachment.
      }
      updateLinksAndHeight();
    }
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: another message must be measured too
  useEffect(() => {
    const timers = MEASURING_DELAYS_MS.map((delay) => setTimeout(updateLinksAndHeight, delay));
    window.addEventListener("resize", updateLinksAndHeight);
    return () => {
      timers.forEach(clearTimeout);
      window.removeEventListener("resize", updateLinksAndHeight);
    };
  }, [html, updateLinksAndHeight]);

  return (
    // Keeps its height while the frame is measured, so that the page doesn't scroll.
    <div style={{ height }}>
      <iframe
        ref={frame}
        title="Email content"
        sandbox="allow-same-origin allow-popups"
        srcDoc={HTML_HEAD + html}
        onLoad={() => {
          updateLinksAndHeight();
          void loadLargeImages();
        }}
        className="block size-full"
      />
    </div>
  );
}
