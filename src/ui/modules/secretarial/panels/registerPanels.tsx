import type { SecretarialTab } from "@/rules/secretarial/catalogue";
import type { RulesContext } from "@/rules/secretarial/common/model";
import type { RegisterPageProps } from "@/ui/modules/secretarial/register/RegisterPage";
import { DematPre } from "./DematPre";
import { DirectorsPost } from "./DirectorsPost";
import { MoaPost, MoaPre } from "./MoaPanels";
import { SboPre } from "./SboPre";

/**
 * Returns the panels that summarise a register above (`pre`) and below its entries (`post`). Most registers have none.
 */
export function registerPanels(
  tab: SecretarialTab["key"],
  ctx: RulesContext,
): Pick<RegisterPageProps, "pre" | "post"> {
  if (tab === "moa") return { pre: <MoaPre ctx={ctx} />, post: <MoaPost ctx={ctx} /> };
  if (tab === "demat") return { pre: <DematPre ctx={ctx} /> };
  if (tab === "sbo") return { pre: <SboPre ctx={ctx} /> };
  if (tab === "directors") return { post: <DirectorsPost ctx={ctx} /> };
  return {};
}
