import { inr, removeFloatError } from "@/rules/secretarial/common/textAndNumbers";
import type { CertificateEntry } from "@/rules/secretarial/shares/certificates";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { Note } from "@/ui/modules/secretarial/panels/Part";

interface CertificateTotalsProps {
  list: readonly CertificateEntry[];
  /** The shares that the register of members knows. */
  held: number;
}

/** How many certificates there are, and whether they cover what is held. */
export function CertificateTotals({ list, held }: CertificateTotalsProps) {
  const count = (...statuses: CertificateEntry["status"][]) =>
    list.filter(({ status }) => statuses.includes(status)).length;
  const covered = list.reduce(
    (sum, { sec, live }) => (sec === "Debentures" ? sum : removeFloatError(sum + live)),
    0,
  );
  return (
    <>
      <StatCardStrip
        items={[
          { label: "Certificates", value: inr(list.length) },
          { label: "Valid", value: inr(count("Valid", "Partly transferred")) },
          { label: "Cancelled / surrendered", value: inr(count("Cancelled", "Surrendered on transfer")) },
          { label: "Shares in valid certificates", value: inr(covered) },
          { label: "Shares per cap table", value: inr(held) },
        ]}
      />
      {covered !== held && (
        <Note>
          {`The two share counts differ by ${inr(Math.abs(removeFloatError(covered - held)))}. That is normal where shares are dematerialised, certificates have not been recorded or are pending issue.`}
        </Note>
      )}
    </>
  );
}
