/**
 * Splits "GSTR-3B - Dec 2026" into "GSTR-3B" and " - Dec 2026". Recurring tasks differ only in this period, so it must
 * stay visible.
 */
function splitPeriod(name: string): [before: string, period: string] {
  const end = name.lastIndexOf(" - ");
  return end < 0 ? [name, ""] : [name.slice(0, end), name.slice(end)];
}

/** If there isn't enough space, the name is truncated before its period. */
export function SingleLineName({ name }: { name: string }) {
  const [before, period] = splitPeriod(name);
  if (!period) return name;
  return (
    <>
      <span
        title={name}
        className="inline-block truncate align-bottom"
        // The unit `ch` is the width of a digit. Most letters are narrower.
        style={{ maxWidth: `max(25%, 100% - ${period.length * 0.86}ch)` }}
      >
        {before}
      </span>
      {period}
    </>
  );
}

/** For narrow places: if there isn't enough space, the period moves to a second line. */
export function TwoLineName({ name }: { name: string }) {
  const [before, period] = splitPeriod(name);
  return (
    <>
      <span className="inline-block max-w-full truncate align-bottom">{before}</span>
      {period && (
        <>
          {" "}
          <span className="inline-block max-w-full truncate align-bottom">{period.trim()}</span>
        </>
      )}
    </>
  );
}
