import { isOpcCtx } from "@/rules/secretarial/common/context";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { dematApplicable, dematChecks } from "@/rules/secretarial/shares/demat";
import { CheckList } from "@/ui/modules/secretarial/register/CheckList";
import { Note } from "./PageSection";

/** Shows whether the company must dematerialise its securities, and what is missing for it. */
export function DematPre({ ctx }: { ctx: RulesContext }) {
  const checks = dematChecks(ctx);
  return (
    <>
      <Note>
        {dematApplicable(ctx)
          ? "This company is not a small company or an OPC, so it must obtain an ISIN for each class of securities and dematerialise its securities. Add the classes in the Classes tab, record the ISIN for each class here and the demat account of each shareholder. Whether the corporate action is given effect to is asked in each allotment and transfer."
          : `Dematerialisation is mandatory only for companies other than small companies and OPCs. This company is ${
              isOpcCtx(ctx) ? "an OPC" : "marked as a small company"
            }, so these entries are optional.`}
      </Note>
      {checks.length > 0 && (
        <div className="shrink-0">
          <CheckList checks={checks} />
        </div>
      )}
    </>
  );
}
