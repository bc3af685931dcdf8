import { inr } from "@/rules/secretarial/common/textAndNumbers";
import type { CertificateRegister } from "@/rules/secretarial/shares/certificateRegister";
import { FamilyTag } from "./FamilyTag";

/** The table of certificates below contains all families. */
const MAX_SHOWN_FAMILIES = 40;

/** Summarises the events of each family of linked certificates, such as "Split: 5 → 7, 8". */
export const LinkedCertificates = ({ families }: { families: CertificateRegister["fams"] }) => (
  <section
    aria-label="Linked certificates"
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
    tabIndex={0}
    className="flex max-h-18 shrink-0 flex-wrap gap-x-5 gap-y-1 overflow-y-auto text-small"
  >
    <h3 className="font-semibold text-secondary">Linked certificates</h3>
    {families.slice(0, MAX_SHOWN_FAMILIES).map(({ i, letter, hue, summary }) => (
      <span key={i} className="flex items-center gap-2">
        <FamilyTag letter={letter} hue={hue} />
        {summary || "Linked certificates"}
      </span>
    ))}
    {families.length > MAX_SHOWN_FAMILIES && (
      <span className="text-subtle">and {inr(families.length - MAX_SHOWN_FAMILIES)} more</span>
    )}
  </section>
);
