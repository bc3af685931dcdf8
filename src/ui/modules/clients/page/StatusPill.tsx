interface StatusPillProps {
  status: string;
  /** The colour from the firm's settings, such as "#0f7a55". */
  color: string;
}

export const StatusPill = ({ status, color }: StatusPillProps) => (
  <span
    className="inline-flex whitespace-nowrap rounded-full border px-2 py-px font-semibold text-tiny"
    style={{
      // Darkens light colours, so that the text is readable.
      color: `oklch(from ${color} min(l, 0.48) c h)`,
      borderColor: `${color}55`,
      backgroundColor: `${color}1a`,
    }}
  >
    {status}
  </span>
);
