import { inr, joinNonEmpty, str } from "@/rules/secretarial/common/textAndNumbers";
import type { CertificateEntry } from "@/rules/secretarial/shares/certificates";
import { rng } from "@/rules/secretarial/shares/distinctiveNumbers";

export interface HistoryLine {
  date: string;
  what: string;
  details: string;
  /** The entry that it comes from. */
  recId?: string;
}

const TRANSFERS = {
  endorse: "Transfer – certificate endorsed",
  new: "Transfer – certificate cancelled, new certificate issued",
};

const shares = (quantity: number) => `${inr(quantity)} shares`;

/** What became of a certificate since it was issued. */
export function historyOf(certificate: CertificateEntry): HistoryLine[] {
  const { date, origin, issuedTo, qty, dist, notIssued, parents, remarks, recId } = certificate;
  const { holder, joint } = issuedTo;
  const lines: HistoryLine[] = [
    {
      date,
      what: origin,
      details: joinNonEmpty(
        `${holder || "—"}${joint.length ? ` (jointly with ${joint.join(", ")})` : ""}`,
        shares(qty),
        dist,
        notIssued ? "certificate not issued" : "",
      ),
      recId,
    },
  ];
  if (parents.length) {
    const originals = parents.map(({ no }) => `certificate ${no}`).join(", ");
    lines.push({ date, what: "Issued in place of", details: joinNonEmpty(originals, remarks), recId });
  } else if (remarks) {
    lines.push({ date, what: "Remarks", details: remarks, recId });
  }
  for (const { d, mode, q, to, r } of certificate.transfers) {
    const people = `${shares(q)} from ${str(r.transferor) || "—"} to ${to || "—"}`;
    lines.push({
      date: d,
      what: mode ? TRANSFERS[mode] : "Transfer",
      details: joinNonEmpty(people, str(r.distFrom) && rng(r.distFrom, r.distTo)),
      recId: r.id,
    });
  }
  for (const child of certificate.children) {
    lines.push({
      date: child.date,
      what: "Cancelled; replaced by",
      details: joinNonEmpty(
        `certificate ${child.no} (${child.origin})`,
        child.issuedTo.holder || "—",
        shares(child.qty),
        child.dist,
      ),
      recId: child.recId,
    });
  }
  if (certificate.warn) lines.push({ date: "", what: "Check", details: certificate.warn });
  return lines;
}
