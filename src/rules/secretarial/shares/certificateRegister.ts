import { groupBy } from "@/rules/groupBy";
import { daysBetween, isDate, today } from "@/rules/secretarial/common/dates";
import { memoizeByContextAndDay } from "@/rules/secretarial/common/memoizeByContext";
import { compareNaturally, inr, removeFloatError } from "@/rules/secretarial/common/textAndNumbers";
import { type CertificateEntry, type CertificateNote, certificatesOn } from "./certificates";
import { createOverlapFinder } from "./distinctiveNumbers";

/** Certificates that replaced each other, directly or through others. */
interface CertificateFamily {
  /** The family's number, from 0. */
  i: number;
  /** "A" for the first family. */
  letter: string;
  /** The hue of the family's colour, in degrees. */
  hue: number;
  members: readonly CertificateEntry[];
  /** The certificate events of the family, such as "Split: 5 → 7, 8". */
  summary: string;
}

export interface CertificateRegister {
  /** The certificates, by their number. */
  list: readonly CertificateEntry[];
  notes: readonly CertificateNote[];
  fams: readonly CertificateFamily[];
}

/** The hues of the families' colours, in degrees. */
const FAM_HUES = [210, 0, 140, 35, 280, 175, 320, 60];

const joinNumbers = (certificates: readonly CertificateEntry[], separator: string) =>
  certificates.map(({ no }) => no).join(separator);

function describeOrigin({ parents, origin, ordinal, of }: CertificateEntry): string {
  if (origin === "Issued on transfer") return `Issued on transfer of ${parents[0].no}`;
  if (origin === "Consolidation") return `Consolidated from ${joinNumbers(parents, " + ")}`;
  if (origin === "Split") return `Split from ${parents[0].no}${of > 1 ? ` (${ordinal} of ${of})` : ""}`;
  return `Replaces ${joinNumbers(parents, ", ")}`;
}

function describeReplacement({ children }: CertificateEntry): string {
  const [{ origin, no }] = children;
  if (origin === "Split") return `Split into ${children.length}`;
  if (origin.startsWith("Issued on transfer")) {
    return `Cancelled on transfer; replaced by ${joinNumbers(children, ", ")}`;
  }
  if (origin === "Consolidation") return `Consolidated into ${no}`;
  return `Replaced by ${joinNumbers(children, ", ")}`;
}

/** Describes how a certificate replaced others or was replaced, such as "Split from 5 (1 of 3)". */
function describeRelation(certificate: CertificateEntry): string {
  const { parents, children, endorsed } = certificate;
  const rel = parents.length
    ? describeOrigin(certificate)
    : children.length
      ? describeReplacement(certificate)
      : "";
  const endorsement = endorsed.length ? `Endorsed to ${endorsed.map(({ to }) => to).join(" → ")}` : "";
  return [rel, endorsement].filter(Boolean).join("; ");
}

function describeProblems({ distFrom, distTo, qty, missing }: CertificateEntry): string | undefined {
  const span = distTo - distFrom + 1;
  const warnings = [
    distFrom && distTo && qty && span !== qty
      ? `Distinctive range covers ${inr(span)} shares, not ${inr(qty)}.`
      : "",
    missing.length ? `Original certificate ${missing.join(", ")} not found in the register.` : "",
  ];
  return warnings.filter(Boolean).join(" ") || undefined;
}

/** Says which new certificates the company must still issue after a transfer. */
function createTransferNote(certificate: CertificateEntry, now: string): CertificateNote | undefined {
  const { no, qty, out, holder, status, children, transfers, recId: id } = certificate;
  if (status === "Partly transferred") {
    return {
      lv: "warn",
      m: `Certificate ${no} covers ${inr(qty)} shares but ${inr(out)} were transferred. Issue a balance certificate for ${inr(removeFloatError(qty - out))} to ${holder || "the holder"} and a certificate to the transferee (record each as an event).`,
      id,
    };
  }
  const unfinishedTransfer = transfers.findLast(({ mode }) => !mode);
  if (children.length || !unfinishedTransfer) return;
  return {
    lv: isDate(unfinishedTransfer.d) && daysBetween(unfinishedTransfer.d, now) > 31 ? "warn" : "info",
    m: `Certificate ${no} was surrendered on transfer to ${unfinishedTransfer.to || "the transferee"}, but no new certificate to the transferee is recorded. Section 56(4) expects delivery within one month of receiving the transfer instrument.`,
    id,
  };
}

function findOverlaps(certificates: readonly CertificateEntry[]): CertificateNote[] {
  const ranges = certificates
    .filter(({ live, sec, distFrom, distTo }) => live > 0 && sec !== "Debentures" && distFrom && distTo)
    .map((certificate, position) => ({
      certificate,
      position,
      from: certificate.distFrom,
      to: certificate.distTo,
    }));
  const overlapsByType = new Map(
    [...groupBy(ranges, ({ certificate }) => certificate.sec)].map(([sec, sameType]) => [
      sec,
      createOverlapFinder(sameType),
    ]),
  );
  return ranges.flatMap((range) => {
    const { no, dist, sec } = range.certificate;
    // Each pair is reported only once, with the earlier certificate.
    return (overlapsByType.get(sec)?.(range) ?? [])
      .filter(({ position }) => position > range.position)
      .map(({ certificate: other }) => ({
        lv: "bad" as const,
        m: `Distinctive numbers of certificate ${no} (${dist}) overlap certificate ${other.no} (${other.dist}). Both are shown as current.`,
        id: other.recId,
      }));
  });
}

/** Finds the families of certificates, and stores each certificate's family in the certificate. */
function assignFamilies(list: readonly CertificateEntry[]): CertificateFamily[] {
  let count = 0;
  for (const certificate of list) {
    if (certificate.fam !== null || !(certificate.parents.length || certificate.children.length)) continue;
    const relatives = [certificate];
    for (let next = relatives.pop(); next; next = relatives.pop()) {
      if (next.fam !== null) continue;
      next.fam = count;
      next.letter = String.fromCharCode(65 + (count % 26)) + (Math.floor(count / 26) || "");
      next.hue = FAM_HUES[count % FAM_HUES.length];
      relatives.push(...next.parents, ...next.children);
    }
    count += 1;
  }
  const related = list.filter(({ fam }) => fam !== null);
  return [...groupBy(related, ({ fam }) => fam)].map(([, members], i) => {
    const events = groupBy(
      members.filter(({ reg, parents }) => reg === "certev" && parents.length),
      ({ recId }) => recId,
    );
    const summary = [...events.values()].map(
      (newCertificates) =>
        `${newCertificates[0].origin.split(" (")[0]}: ${joinNumbers(newCertificates[0].parents, " + ")} → ${joinNumbers(newCertificates, ", ")}`,
    );
    const { letter = "", hue = 0 } = members[0];
    return { i, letter, hue, members, summary: summary.join("; ") };
  });
}

/** The register of share certificates on a date, or with all recorded certificates if there is no date. */
export const certList = memoizeByContextAndDay((ctx, asOf): CertificateRegister => {
  const now = today();
  const { list, byNo, notes } = certificatesOn(ctx, asOf);
  for (const certificate of list) {
    certificate.rel = describeRelation(certificate);
    certificate.warn = describeProblems(certificate);
  }
  const repeatedNumbers = [...byNo.values()]
    .filter(({ length }) => length > 1)
    .map((sameNumber) => ({
      lv: "bad" as const,
      m: `Certificate no. ${sameNumber[0].no} is used for ${sameNumber.length} certificates (${sameNumber.map(({ origin }) => origin).join("; ")}).`,
      id: sameNumber[0].recId,
    }));
  const sorted = list.toSorted((a, b) => compareNaturally(a.no, b.no));
  return {
    list: sorted,
    notes: [
      ...notes,
      ...list.map((certificate) => createTransferNote(certificate, now)).filter((note) => note !== undefined),
      ...repeatedNumbers,
      ...findOverlaps(list),
    ],
    fams: assignFamilies(sorted),
  };
});
