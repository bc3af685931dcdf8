import { fmtD } from "@/rules/secretarial/common/dates";
import type { CertificateEntry } from "@/rules/secretarial/shares/certificates";

const HEADINGS = [
  "Certificate no.",
  "Family",
  "Holder",
  "Joint holders",
  "Folio",
  "Type of securities",
  "Class of securities",
  "Shares",
  "Distinctive from",
  "Distinctive to",
  "Date of issue",
  "Origin",
  "Link",
  "Status",
  "Original certificate(s)",
  "Replaced by",
  "Transfers against it",
  "Remarks",
];

/** The rows of the CSV file with the share certificates. The first row has the headings. */
export const certificatesCsv = (certificates: readonly CertificateEntry[]): (string | number)[][] => [
  HEADINGS,
  ...certificates.map((certificate) => [
    certificate.no,
    certificate.letter ?? "",
    certificate.holder,
    certificate.joint.join("; "),
    certificate.folio,
    certificate.sec,
    certificate.cls,
    certificate.qty,
    certificate.distFrom || "",
    certificate.distTo || "",
    certificate.date,
    certificate.origin,
    certificate.rel,
    certificate.status,
    (certificate.from.length ? certificate.from : certificate.parents.map(({ no }) => no)).join("; "),
    certificate.children.map(({ no }) => no).join("; "),
    certificate.transfers.map(({ d, q, to }) => `${fmtD(d)}: ${q} to ${to}`).join("; "),
    certificate.remarks,
  ]),
];
