import { ApiError } from "@/ui/data/ApiError";

/** The sentence that explains a failed load. */
export function describe(error: unknown): string {
  if (!(error instanceof ApiError)) return "Check your connection and try again.";
  switch (error.code) {
    case "not_found":
      return "This client isn't visible to you, or no longer exists. If you expected to see it, ask an admin to check Settings → Access Controls or the client's assignment.";
    case "forbidden":
      return "Your role doesn't include access to this. Ask an admin if you need it.";
    case "offline":
      return "You appear to be offline. Check your connection and try again.";
    default:
      return error.message || "Something went wrong. Try again.";
  }
}
