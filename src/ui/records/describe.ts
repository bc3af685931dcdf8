import { ApiError } from "@/ui/data/api/ApiError";

const HIDDEN_CLIENT =
  "This client isn't visible to you, or no longer exists. If you expected to see it, ask an admin to check Settings → Access Controls or the client's assignment.";

/** Explains to the user why data couldn't be loaded. */
export function describe(error: unknown): string {
  if (!(error instanceof ApiError)) return "Check your connection and try again.";
  const { code, message } = error;
  switch (code) {
    case "not_found":
      // The message names the missing record. If it is a client, there is more specific advice.
      if (/^This client (isn't|doesn't)/.test(message)) return HIDDEN_CLIENT;
      break;
    case "forbidden":
      return "Your role doesn't include access to this. Ask an admin if you need it.";
    case "offline":
      return "You appear to be offline. Check your connection and try again.";
  }
  return message || "Something went wrong. Try again.";
}

/** Whether the user lacks the right to see the data. Trying again won't help. */
export const isForbidden = (error: unknown): boolean =>
  error instanceof ApiError && error.code === "forbidden";

/** Whether the record was deleted, or the user may not see it. Trying again won't help. */
export const isRecordUnavailable = (error: unknown): boolean =>
  isForbidden(error) || (error instanceof ApiError && error.code === "not_found");
