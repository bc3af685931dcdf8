/** Recurring work is told apart by the period at the end of its name. Where there isn't room for both, what stands before gives way. */
export function NameOnOneLine({ name }: { name: string }) {
  const end = name.lastIndexOf(" - ");
  if (end < 0) return name;
  const ending = name.slice(end);
  return (
    <>
      <span
        className="inline-block truncate align-bottom"
        // Among digits there are narrower letters.
        style={{ maxWidth: `max(25%, 100% - ${ending.length * 0.86}ch)` }}
      >
        {name.slice(0, end)}
      </span>
      {ending}
    </>
  );
}
