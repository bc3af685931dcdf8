import { addMonths, fmtD, isDate } from "@/rules/secretarial/common/dates";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { inr, removeFloatError, str } from "@/rules/secretarial/common/textAndNumbers";
import { formerName, moaNow } from "@/rules/secretarial/registers/moaPosition";
import { authCapAt } from "@/rules/secretarial/shares/authorisedCapital";
import { subscribers } from "@/rules/secretarial/shares/subscribers";
import { useToday } from "@/ui/kit/useToday";
import { Fact } from "@/ui/modules/secretarial/overview/Fact";
import { AuthCapTable } from "./AuthCapTable";
import { dash, Note, PageSection } from "./PageSection";
import { SimpleTable } from "./SimpleTable";

const Since = ({ date, suffix = "" }: { date: string; suffix?: string }) =>
  date && (
    <small className="block font-normal text-small text-subtle">{`since ${fmtD(date)}${suffix}`}</small>
  );

/** The current contents of the memorandum of association (MoA): name, state, objects and authorised capital. */
export function MoaPre({ ctx }: { ctx: RulesContext }) {
  const today = useToday();
  const moa = moaNow(ctx, today);
  const nameChange = formerName(ctx, today);
  const { cap, src } = authCapAt(ctx, today);
  const formerNameNote =
    nameChange && isDate(nameChange.date)
      ? `. The "Formerly known as" line shows until ${fmtD(addMonths(nameChange.date, 24))}, two years from the effective date of the change`
      : "";
  return (
    <>
      <section className="shrink-0 rounded-card border border-faint bg-card px-4 py-3 shadow-card">
        <h3 className="mb-2 font-semibold text-heading text-primary">Current position under the MoA</h3>
        <dl className="grid grid-cols-2 gap-x-4 gap-y-3">
          <Fact label="Name of the company">
            <b className="font-semibold">{dash(moa.name)}</b>
            {nameChange && (
              <span className="block font-normal">
                (Formerly known as <b className="font-semibold">{str(nameChange.oldName)}</b>)
              </span>
            )}
            <Since date={moa.nameDate} suffix={formerNameNote} />
          </Fact>
          <Fact label="State of the registered office">
            <b className="font-semibold">{dash(moa.state)}</b>
            <Since date={moa.stateDate} />
          </Fact>
          <Fact label="Main objects" isWide>
            <span className="whitespace-pre-line font-normal">{dash(moa.objects)}</span>
            <Since date={moa.objectsDate} />
          </Fact>
        </dl>
      </section>
      <Note>
        Current authorised capital:{" "}
        <b className="font-semibold text-secondary">{cap ? `₹${inr(cap)}` : "—"}</b>
        {` (${src}). Allotments are checked against the authorised capital in force on their allotment date.`}
      </Note>
    </>
  );
}

/** The authorised capital by class, and the subscribers: the first shareholders, who signed the memorandum. */
export function MoaPost({ ctx }: { ctx: RulesContext }) {
  const { lines, src } = authCapAt(ctx, useToday());
  const subscriberRows = subscribers(ctx);
  const formatSum = (getNumber: (subscriber: (typeof subscriberRows)[number]) => number) =>
    inr(subscriberRows.reduce((total, subscriber) => removeFloatError(total + getNumber(subscriber)), 0));
  return (
    <>
      {lines.length > 0 && (
        <PageSection title="Authorised capital (as on today)">
          <AuthCapTable lines={lines} />
          <Note>{`${src}. Each change in authorised capital recorded above replaces this automatically.`}</Note>
        </PageSection>
      )}
      {subscriberRows.length > 0 && (
        <PageSection title="Subscribers to the MoA">
          <SimpleTable
            label="Subscribers to the MoA"
            rows={subscriberRows}
            columns={[
              { header: "#", mono: true, cell: (_subscriber, index) => index + 1 },
              { header: "Name of subscriber", cell: ({ n }) => dash(n), total: "Total" },
              { header: "Type of securities", cell: ({ t }) => dash(t) },
              {
                header: "Number of securities",
                numeric: true,
                cell: ({ q }) => inr(q),
                total: formatSum(({ q }) => q),
              },
              { header: "Face value (₹)", numeric: true, cell: ({ f }) => inr(f) },
              {
                header: "Amount (₹)",
                numeric: true,
                cell: ({ q, f }) => inr(removeFloatError(q * f)),
                total: formatSum(({ q, f }) => removeFloatError(q * f)),
              },
            ]}
          />
        </PageSection>
      )}
    </>
  );
}
