/** "GSTR-3B" and " - Dec 2026": recurring work is told apart by the period at the end of its name. */
function partsOf(name: string): [before: string, period: string] {
  const end = name.lastIndexOf(" - ");
  return end < 0 ? [name, ""] : [name.slice(0, end), name.slice(end)];
}

/** Where there isn't room for both, what stands before the period gives way. */
export function NameOnOneLine({ name }: { name: string }) {
  const [before, period] = partsOf(name);
  if (!period) return name;
  return (
    <>
      <span
        title={name}
        className="inline-block truncate align-bottom"
        // Among digits there are narrower letters.
        style={{ maxWidth: `max(25%, 100% - ${period.length * 0.86}ch)` }}
      >
        {before}
      </span>
      {period}
    </>
  );
}

/** For narrow places: the period has a line of its own where there isn't room for both. */
export function NameOverPeriod({ name }: { name: string }) {
  const [before, period] = partsOf(name);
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
