import { expect, test } from "vitest";
import type { RpcErrorCode } from "@/contract/rpc";
import { ApiError } from "@/ui/data/api/ApiError";
import { describe } from "./describe";

test.each<[RpcErrorCode, string, string]>([
  ["not_found", "This client doesn't exist any more.", "This client isn't visible to you, or no longer"],
  ["not_found", "This client group doesn't exist any more.", "This client group doesn't exist any more."],
  ["conflict", "Another client already has this code.", "Another client already has this code."],
  ["server_error", "", "Something went wrong. Try again."],
])("explains the error %s with the message “%s”", (code, message, sentence) => {
  expect(describe(new ApiError(code, message))).toContain(sentence);
});
