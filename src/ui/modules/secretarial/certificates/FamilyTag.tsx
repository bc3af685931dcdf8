import type { CertificateEntry } from "@/rules/secretarial/shares/certificates";

/** The colour of a family of linked certificates. `hue` is in degrees and `lightness` in per cent. */
export const familyColour = (hue: number, lightness = 45) => `hsl(${hue} 55% ${lightness}%)`;

/** The letter of a certificate's family, in the family's colour. Certificates without a family have none. */
export const FamilyTag = ({ letter, hue }: Pick<CertificateEntry, "letter" | "hue">) =>
  letter && (
    <span
      title={`Family ${letter}`}
      className="inline-block min-w-4.5 shrink-0 rounded-[5px] px-1 text-center font-bold font-ui text-on-brand text-tiny leading-4.5"
      style={{ background: familyColour(hue ?? 0, 30) }}
    >
      {letter}
    </span>
  );
