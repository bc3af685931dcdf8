import type { ReactNode } from "react";

/** Shows variants of a component side by side, with a title. */
export const Example = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="mb-6">
    <h2 className="mb-2 font-semibold text-small text-subtle">{title}</h2>
    <div className="flex flex-wrap items-start gap-3">{children}</div>
  </section>
);
