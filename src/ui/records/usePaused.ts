import { useEffect, useState } from "react";

const PAUSE_MS = 300;

/** What was typed once the user pauses: for a search that the server makes. */
export function usePaused(text: string): string {
  const [asked, setAsked] = useState(text);
  useEffect(() => {
    // Nobody pauses after he has emptied it.
    const timer = setTimeout(() => setAsked(text), text ? PAUSE_MS : 0);
    return () => clearTimeout(timer);
  }, [text]);
  return asked;
}
