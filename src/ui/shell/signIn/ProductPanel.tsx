import { Activity, FolderOpen, Users } from "lucide-react";
import dashboard from "./dashboard.webp";

const FEATURES = [
  { icon: FolderOpen, lines: ["Document", "Management"] },
  { icon: Users, lines: ["Multi-Client", "Support"] },
  { icon: Activity, lines: ["Real-time", "Compliance Tracking"] },
];

/** Introduces Kavlo beside the sign-in form. */
export const ProductPanel = () => (
  <section className="my-4 ml-4 flex min-w-0 flex-col justify-between gap-8 overflow-hidden rounded-[20px] bg-[linear-gradient(165deg,var(--panel-from),var(--panel-to))] px-14 pt-12 text-on-brand narrow:px-8 short:pt-8">
    <div>
      <span className="inline-block rounded-[15px] border border-panel px-3.5 py-1 text-control text-panel">
        All in one place, build for global teams operating in India
      </span>
      <h2 className="mt-6 mb-7 font-semibold text-[clamp(28px,2.75vw,44px)] leading-[1.18] tracking-[-0.03em] short:my-4">
        Manage{" "}
        <span className="text-panel-accent">
          compliance, payroll,
          <br /> documents, and entity filings.
        </span>
      </h2>
      <ul className="flex flex-wrap gap-x-10 gap-y-4 text-heading text-panel narrow:gap-x-6">
        {FEATURES.map(({ icon: Glyph, lines: [first, second] }) => (
          <li key={first} className="flex items-center gap-3">
            <Glyph aria-hidden size={32} strokeWidth={1.4} className="shrink-0 text-panel-accent" />
            <span>
              {first}
              <br />
              {second}
            </span>
          </li>
        ))}
      </ul>
    </div>
    <img
      src={dashboard}
      alt="Dashboard preview"
      className="block min-h-0 w-full rounded-t-card object-cover object-top-left border-panel border-x border-t shadow-panel"
    />
  </section>
);
