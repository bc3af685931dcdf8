import { addMonths, fmtD, isDate } from "@/rules/secretarial/common/dates";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { inr, removeFloatError, str } from "@/rules/secretarial/common/textAndNumbers";
import { formerName, moaNow } from "@/rules/secretarial/registers/moaPosition";
import { authCapAt } from "@/rules/secretarial/shares/authorisedCapital";
import { subscribers } from "@/rules/secretarial/shares/subscribers";
import { useToday } from "@/ui/kit/useToday";
import { Fact } from "@/ui/modules/secretarial/overview/Fact";
import { AuthCapTable } from "./AuthCapTable";
import { dash, Note, Part } from "./Part";
import { SimpleTable } from "./SimpleTable";

const Since = ({ date, more = "" }: { date: string; more?: string }) =>
  date && <small className="block font-normal text-small text-subtle">{`since ${fmtD(date)}${more}`}</small>;

/** What the memorandum says today. */
export function MoaPre({ ctx }: { ctx: RulesContext }) {
  const now = useToday();
  const moa = moaNow(ctx, now);
  const former = formerName(ctx, now);
  const { cap, src } = authCapAt(ctx, now);
  const until =
    former && isDate(former.date)
      ? `. The "Formerly known as" line shows until ${fmtD(addMonths(former.date, 24))}, two years from the effective date of the change`
      : "";
  return (
    <>
      <section className="shrink-0 rounded-card border border-faint bg-card px-4 py-3 shadow-card">
        <h3 className="mb-2 font-semibold text-heading text-primary">Current position under the MoA</h3>
        <dl className="grid grid-cols-2 gap-x-4 gap-y-3">
          <Fact label="Name of the company">
            <b className="font-semibold">{dash(moa.name)}</b>
            {former && (
              <span className="block font-normal">
                (Formerly known as <b className="font-semibold">{str(former.oldName)}</b>)
              </span>
            )}
            <Since date={moa.nameDate} more={until} />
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

/** The capital that the memorandum states, and who signed it. */
export function MoaPost({ ctx }: { ctx: RulesContext }) {
  const { lines, src } = authCapAt(ctx, useToday());
  const signed = subscribers(ctx);
  const sum = (figureOf: (subscriber: (typeof signed)[number]) => number) =>
    inr(signed.reduce((total, subscriber) => removeFloatError(total + figureOf(subscriber)), 0));
  return (
    <>
      {lines.length > 0 && (
        <Part title="Authorised capital (as on today)">
          <AuthCapTable lines={lines} />
          <Note>{`${src}. Each change in authorised capital recorded above replaces this automatically.`}</Note>
        </Part>
      )}
      {signed.length > 0 && (
        <Part title="Subscribers to the MoA">
          <SimpleTable
            label="Subscribers to the MoA"
            rows={signed}
            columns={[
              { header: "#", mono: true, cell: (_subscriber, index) => index + 1 },
              { header: "Name of subscriber", cell: ({ n }) => dash(n), total: "Total" },
              { header: "Type of securities", cell: ({ t }) => dash(t) },
              {
                header: "Number of securities",
                numeric: true,
                cell: ({ q }) => inr(q),
                total: sum(({ q }) => q),
              },
              { header: "Face value (₹)", numeric: true, cell: ({ f }) => inr(f) },
              {
                header: "Amount (₹)",
                numeric: true,
                cell: ({ q, f }) => inr(removeFloatError(q * f)),
                total: sum(({ q, f }) => removeFloatError(q * f)),
              },
            ]}
          />
        </Part>
      )}
    </>
  );
}
