interface StatusPillProps {
  status: string;
  /** As the firm has chosen it: "#0f7a55". */
  color: string;
}

export const StatusPill = ({ status, color }: StatusPillProps) => (
  <span
    className="inline-flex whitespace-nowrap rounded-full border px-2 py-px font-semibold text-tiny"
    style={{
      // The hue is the firm's, but a light colour is darkened until one can read it.
      color: `oklch(from ${color} min(l, 0.48) c h)`,
      borderColor: `${color}55`,
      backgroundColor: `${color}1a`,
    }}
  >
    {status}
  </span>
);
