import { inr, removeFloatError } from "@/rules/secretarial/common/textAndNumbers";
import type { CertificateEntry } from "@/rules/secretarial/shares/certificates";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { Note } from "@/ui/modules/secretarial/panels/PageSection";

interface CertificateTotalsProps {
  certificates: readonly CertificateEntry[];
  /** The number of shares according to the register of members. */
  heldShares: number;
}

/** Counts the certificates by status, and compares their shares with the register of members. */
export function CertificateTotals({ certificates, heldShares }: CertificateTotalsProps) {
  const count = (...statuses: CertificateEntry["status"][]) =>
    certificates.filter(({ status }) => statuses.includes(status)).length;
  const certificateShares = certificates.reduce(
    (sum, { sec, live }) => (sec === "Debentures" ? sum : removeFloatError(sum + live)),
    0,
  );
  return (
    <>
      <StatCardStrip
        items={[
          { label: "Certificates", value: inr(certificates.length) },
          { label: "Valid", value: inr(count("Valid", "Partly transferred")) },
          { label: "Cancelled / surrendered", value: inr(count("Cancelled", "Surrendered on transfer")) },
          { label: "Shares in valid certificates", value: inr(certificateShares) },
          { label: "Shares per cap table", value: inr(heldShares) },
        ]}
      />
      {certificateShares !== heldShares && (
        <Note>
          {`The two share counts differ by ${inr(Math.abs(removeFloatError(certificateShares - heldShares)))}. That is normal where shares are dematerialised, certificates have not been recorded or are pending issue.`}
        </Note>
      )}
    </>
  );
}
