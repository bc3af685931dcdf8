import { meetings } from "@/rules/secretarial/common/context";
import { fmtD } from "@/rules/secretarial/common/dates";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { inr, str } from "@/rules/secretarial/common/textAndNumbers";
import { openChargesTotal } from "@/rules/secretarial/registers/charges";
import { boardNow, minDirectors } from "@/rules/secretarial/registers/directorsNow";
import { roAddressOn } from "@/rules/secretarial/registers/ro";
import { authCapAt } from "@/rules/secretarial/shares/authorisedCapital";
import { members } from "@/rules/secretarial/shares/members";
import { useToday } from "@/ui/kit/useToday";
import { CardSection } from "./Card";
import { Fact } from "./Fact";

const formatRupees = (amount: number) => (amount ? `₹${inr(amount)}` : "");

/** The most important facts about a company today, from its registers. */
export function CompanyFacts({ ctx }: { ctx: RulesContext }) {
  const { company } = ctx;
  const today = useToday();
  // The register can also contain future meetings, because they are entered when their notice is sent.
  const boardMeetingDates = meetings(ctx, "Board Meeting")
    .map(({ date }) => str(date))
    .filter((date) => date <= today);
  const website = str(company.website);
  return (
    <CardSection title="Company at a glance">
      <dl className="grid grid-cols-2 gap-x-4 gap-y-3.5 px-4 pt-1.5 pb-4">
        <Fact label="Authorised capital" isMono>
          {formatRupees(authCapAt(ctx, today).cap)}
        </Fact>
        <Fact label="Paid-up capital" isMono>
          {formatRupees(members(ctx, today).paidUp)}
        </Fact>
        <Fact label="Directors in office">
          {ctx.all("directors").length > 0 && `${boardNow(ctx).length} / min ${minDirectors(ctx)}`}
        </Fact>
        <Fact label="Last board meeting" isMono>
          {fmtD(boardMeetingDates.sort().at(-1))}
        </Fact>
        <Fact label="Open charges" isMono>
          {formatRupees(openChargesTotal(ctx))}
        </Fact>
        <Fact label="SBO applicable">{str(company.sboApplicable)}</Fact>
        <Fact label="Registered office" isWide>
          {roAddressOn(ctx)}
        </Fact>
        <Fact label="CIN" isMono>
          {str(company.cin)}
        </Fact>
        <Fact label="Email ID">{str(company.email)}</Fact>
        <Fact label="Mobile number" isMono>
          {str(company.mobile)}
        </Fact>
        {website && <Fact label="Website">{website}</Fact>}
      </dl>
    </CardSection>
  );
}
