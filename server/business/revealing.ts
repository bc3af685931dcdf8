import type { MemberRequest } from "@server/door/answers";
import { needRight } from "@server/door/rights";
import { settingOf } from "@server/store/settings";

/** Reading a stored password takes a right of its own, unless the firm shows them to all who see the register. */
export function needReveal(request: MemberRequest, module: "passwords" | "dsc"): void {
  const { passwordMasking } = settingOf(request.firm, "access_controls");
  needRight(request, `${module}:${passwordMasking ? "reveal" : "view"}`);
}
