import { meetings } from "@/rules/secretarial/book/context";
import { fmtD, today } from "@/rules/secretarial/book/dates";
import type { RulesContext } from "@/rules/secretarial/book/model";
import { inr, str } from "@/rules/secretarial/book/values";
import { openChargesTotal } from "@/rules/secretarial/registers/charges";
import { boardNow, minDirectors } from "@/rules/secretarial/registers/directorsNow";
import { roAddressOn } from "@/rules/secretarial/registers/ro";
import { authCapAt } from "@/rules/secretarial/shares/authorisedCapital";
import { members } from "@/rules/secretarial/shares/members";
import { cn } from "@/ui/kit/cn";
import { Section } from "./Card";

interface FactProps {
  label: string;
  value: string;
  /** For figures, dates and codes. */
  isMono?: boolean;
  isWide?: boolean;
}

const Fact = ({ label, value, isMono, isWide }: FactProps) => (
  <div className={cn("min-w-0", isWide && "col-span-2")}>
    <dt className="font-medium text-micro text-subtle uppercase tracking-[0.05em]">{label}</dt>
    <dd
      className={cn(
        "font-medium text-primary wrap-anywhere",
        isMono && value && "font-mono text-control tracking-[-0.02em]",
      )}
    >
      {value || <span className="text-fainter">—</span>}
    </dd>
  </div>
);

const rupees = (amount: number) => (amount ? `₹${inr(amount)}` : "");

/** What one asks first of a company, as its registers have it today. */
export function CompanyFacts({ ctx }: { ctx: RulesContext }) {
  const { company } = ctx;
  const boardMeetings = meetings(ctx, "Board Meeting").map(({ date }) => str(date));
  const onDate = today();
  const website = str(company.website);
  return (
    <Section title="Company at a glance">
      <dl className="grid grid-cols-2 gap-x-4 gap-y-3.5 px-4 pt-1.5 pb-4">
        <Fact label="Authorised capital" value={rupees(authCapAt(ctx, onDate).cap)} isMono />
        <Fact label="Paid-up capital" value={rupees(members(ctx, onDate).paidUp)} isMono />
        <Fact
          label="Directors in office"
          value={ctx.all("directors").length > 0 ? `${boardNow(ctx).length} / min ${minDirectors(ctx)}` : ""}
        />
        <Fact label="Last board meeting" value={fmtD(boardMeetings.sort().at(-1))} isMono />
        <Fact label="Open charges" value={rupees(openChargesTotal(ctx))} isMono />
        <Fact label="SBO applicable" value={str(company.sboApplicable)} />
        <Fact label="Registered office" value={roAddressOn(ctx)} isWide />
        <Fact label="CIN" value={str(company.cin)} isMono />
        <Fact label="Email ID" value={str(company.email)} />
        <Fact label="Mobile number" value={str(company.mobile)} isMono />
        {website && <Fact label="Website" value={website} />}
      </dl>
    </Section>
  );
}
