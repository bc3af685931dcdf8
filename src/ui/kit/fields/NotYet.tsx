import type { ReactNode } from "react";

/** Around fields whose values would go nowhere yet: they are shown, and say why nobody can fill them in. */
export const NotYet = ({ children }: { children: ReactNode }) => (
  <fieldset disabled title="Coming soon" className="contents">
    {children}
  </fieldset>
);
