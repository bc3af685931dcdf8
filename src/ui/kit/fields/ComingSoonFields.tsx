import type { ReactNode } from "react";

/** Disables the fields inside, because their values can't be saved yet. Their tooltip is "Coming soon". */
export const ComingSoonFields = ({ children }: { children: ReactNode }) => (
  <fieldset disabled title="Coming soon" className="contents">
    {children}
  </fieldset>
);
