import { ApiError } from "@/ui/data/engine/ApiError";

const HIDDEN_CLIENT =
  "This client isn't visible to you, or no longer exists. If you expected to see it, ask an admin to check Settings → Access Controls or the client's assignment.";

/** The sentence that explains a failed load. */
export function describe(error: unknown): string {
  if (!(error instanceof ApiError)) return "Check your connection and try again.";
  const { code, message } = error;
  switch (code) {
    case "not_found":
      // The server says what is missing, which in a client's tab is the client. There the way out is known.
      if (/^This client (isn't|doesn't)/.test(message)) return HIDDEN_CLIENT;
      break;
    case "forbidden":
      return "Your role doesn't include access to this. Ask an admin if you need it.";
    case "offline":
      return "You appear to be offline. Check your connection and try again.";
  }
  return message || "Something went wrong. Try again.";
}

/** Whether the user may not see it: no further try will help. */
export const isForbidden = (error: unknown): boolean =>
  error instanceof ApiError && error.code === "forbidden";

/** Whether the record is gone, for this user at least, and no further try will find it. */
export const isGone = (error: unknown): boolean =>
  isForbidden(error) || (error instanceof ApiError && error.code === "not_found");
