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
import { Section } from "./Card";
import { Fact } from "./Fact";

const rupees = (amount: number) => (amount ? `₹${inr(amount)}` : "");

/** What one asks first of a company, as its registers have it today. */
export function CompanyFacts({ ctx }: { ctx: RulesContext }) {
  const { company } = ctx;
  const now = useToday();
  // The next one may stand there since its notice went out.
  const boardMeetings = meetings(ctx, "Board Meeting")
    .map(({ date }) => str(date))
    .filter((date) => date <= now);
  const website = str(company.website);
  return (
    <Section title="Company at a glance">
      <dl className="grid grid-cols-2 gap-x-4 gap-y-3.5 px-4 pt-1.5 pb-4">
        <Fact label="Authorised capital" isMono>
          {rupees(authCapAt(ctx, now).cap)}
        </Fact>
        <Fact label="Paid-up capital" isMono>
          {rupees(members(ctx, now).paidUp)}
        </Fact>
        <Fact label="Directors in office">
          {ctx.all("directors").length > 0 && `${boardNow(ctx).length} / min ${minDirectors(ctx)}`}
        </Fact>
        <Fact label="Last board meeting" isMono>
          {fmtD(boardMeetings.sort().at(-1))}
        </Fact>
        <Fact label="Open charges" isMono>
          {rupees(openChargesTotal(ctx))}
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
    </Section>
  );
}
