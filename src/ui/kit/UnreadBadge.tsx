/** The number of unread messages. */
export const UnreadBadge = ({ count }: { count: number }) => (
  <span className="min-w-4 shrink-0 rounded-full bg-danger px-[5px] text-center font-mono font-semibold text-micro text-on-brand">
    {count}
  </span>
);
