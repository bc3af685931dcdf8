import { inr } from "@/rules/secretarial/common/textAndNumbers";
import type { CertificateRegister } from "@/rules/secretarial/shares/certificateRegister";
import { FamilyTag } from "./FamilyTag";

/** The table tells of all of them. */
const MOST = 40;

/** What happened to the certificates that came from each other. A few lines of them are in sight. */
export const Families = ({ families }: { families: CertificateRegister["fams"] }) => (
  <section
    aria-label="Linked certificates"
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
    tabIndex={0}
    className="flex max-h-18 shrink-0 flex-wrap gap-x-5 gap-y-1 overflow-y-auto text-small"
  >
    <h3 className="font-semibold text-secondary">Linked certificates</h3>
    {families.slice(0, MOST).map(({ i, letter, hue, summary }) => (
      <span key={i} className="flex items-center gap-2">
        <FamilyTag letter={letter} hue={hue} />
        {summary || "Linked certificates"}
      </span>
    ))}
    {families.length > MOST && <span className="text-subtle">and {inr(families.length - MOST)} more</span>}
  </section>
);
