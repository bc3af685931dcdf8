import { inr, joinNonEmpty, str } from "@/rules/secretarial/common/textAndNumbers";
import type { CertificateEntry } from "@/rules/secretarial/shares/certificates";
import { rng } from "@/rules/secretarial/shares/distinctiveNumbers";

export interface HistoryLine {
  date: string;
  event: string;
  details: string;
  /** The id of the entry that describes the event. */
  recordId?: string;
}

const TRANSFER_LABELS = {
  endorse: "Transfer – certificate endorsed",
  new: "Transfer – certificate cancelled, new certificate issued",
};

const formatShares = (quantity: number) => `${inr(quantity)} shares`;

/** Lists the events of a certificate: its issue, its transfers and its replacement. */
export function createHistoryLines(certificate: CertificateEntry): HistoryLine[] {
  const { date, origin, issuedTo, qty, dist, notIssued, parents, remarks, recId } = certificate;
  const { holder, joint } = issuedTo;
  const lines: HistoryLine[] = [
    {
      date,
      event: origin,
      details: joinNonEmpty(
        `${holder || "—"}${joint.length ? ` (jointly with ${joint.join(", ")})` : ""}`,
        formatShares(qty),
        dist,
        notIssued ? "certificate not issued" : "",
      ),
      recordId: recId,
    },
  ];
  if (parents.length) {
    const originals = parents.map(({ no }) => `certificate ${no}`).join(", ");
    lines.push({
      date,
      event: "Issued in place of",
      details: joinNonEmpty(originals, remarks),
      recordId: recId,
    });
  } else if (remarks) {
    lines.push({ date, event: "Remarks", details: remarks, recordId: recId });
  }
  for (const { d, mode, q, to, r } of certificate.transfers) {
    const transferText = `${formatShares(q)} from ${str(r.transferor) || "—"} to ${to || "—"}`;
    lines.push({
      date: d,
      event: mode ? TRANSFER_LABELS[mode] : "Transfer",
      details: joinNonEmpty(transferText, str(r.distFrom) && rng(r.distFrom, r.distTo)),
      recordId: r.id,
    });
  }
  for (const child of certificate.children) {
    lines.push({
      date: child.date,
      event: "Cancelled; replaced by",
      details: joinNonEmpty(
        `certificate ${child.no} (${child.origin})`,
        child.issuedTo.holder || "—",
        formatShares(child.qty),
        child.dist,
      ),
      recordId: child.recId,
    });
  }
  if (certificate.warn) lines.push({ date: "", event: "Check", details: certificate.warn });
  return lines;
}
