import type { RulesContext } from "@/rules/secretarial/common/model";
import { holdsTenPercent, members } from "@/rules/secretarial/shares/members";
import { useToday } from "@/ui/kit/useToday";
import { Note } from "./PageSection";

/** Names the holders with at least 10% of the shares, who may have a significant beneficial owner (SBO). */
export function SboPre({ ctx }: { ctx: RulesContext }) {
  const register = members(ctx, useToday());
  const largeHolders = register.rows
    .filter((holder) => holdsTenPercent(holder, register))
    .map(({ name, folio, total }) => `${name || folio} (${((total / register.T.total) * 100).toFixed(1)}%)`);
  return (
    <Note>
      {ctx.company.sboApplicable === "No" && "SBO is marked not applicable for this company. "}
      {largeHolders.length > 0
        ? `From the cap table, holders with 10% or more: ${largeHolders.join(", ")}. Where any of these is a body corporate or trust, identify the individuals behind it.`
        : "No holder has 10% or more in the cap table."}
    </Note>
  );
}
