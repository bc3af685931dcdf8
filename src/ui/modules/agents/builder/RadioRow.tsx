import type { ReactNode } from "react";

interface RadioRowProps {
  /** All rows of the same group have the same name. */
  name: string;
  isChosen: boolean;
  onChoose: () => void;
  /** Disables the row. */
  isComingSoon?: boolean;
  children: ReactNode;
}

/** A radio button with its label. The whole row is highlighted if it is chosen. */
export const RadioRow = ({ name, isChosen, onChoose, isComingSoon, children }: RadioRowProps) => (
  <label
    title={isComingSoon ? "Coming soon" : undefined}
    className="relative flex min-h-8 cursor-pointer items-center gap-3 rounded-control px-2.5 py-1.5 text-primary hover:bg-header has-disabled:cursor-not-allowed has-checked:bg-brand-tint has-disabled:bg-transparent has-checked:font-semibold has-disabled:text-fainter has-focus-visible:outline-2 has-focus-visible:outline-brand has-focus-visible:-outline-offset-2"
  >
    <input
      type="radio"
      name={name}
      className="size-4 shrink-0 appearance-none rounded-full border-[1.5px] border-input bg-card outline-none checked:border-5 checked:border-brand disabled:opacity-50"
      checked={isChosen}
      disabled={isComingSoon}
      onChange={onChoose}
    />
    {children}
  </label>
);
