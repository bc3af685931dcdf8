import { useEffect, useState } from "react";

const PAUSE_MS = 300;

/** Returns the typed text once the user pauses, for searches on the server. */
export function useDebouncedText(text: string): string {
  const [debouncedText, setDebouncedText] = useState(text);
  useEffect(() => {
    // Clearing the search takes effect immediately.
    const timer = setTimeout(() => setDebouncedText(text), text ? PAUSE_MS : 0);
    return () => clearTimeout(timer);
  }, [text]);
  return debouncedText;
}
