import { groupBy } from "@/rules/groupBy";
import { fmtD, isDate } from "@/rules/secretarial/common/dates";
import { memoizeByContext } from "@/rules/secretarial/common/memoizeByContext";
import type { RegisterEntry, RulesContext } from "@/rules/secretarial/common/model";
import {
  norm,
  num,
  removeFloatError,
  sortByText,
  splitList,
  str,
} from "@/rules/secretarial/common/textAndNumbers";
import { certResults } from "./certificateNumbers";
import {
  type CertificateEntry,
  certificatesOn,
  resolveCertificates,
  stateAfterTransfers,
} from "./certificates";
import { transferDate } from "./holders";

/** A transfer or certificate event that names an existing certificate. */
interface CertificateUse {
  entry: RegisterEntry;
  date: string;
  /**
   * "endorsed": a transfer was noted on the certificate, which stays valid. "transferred": a transfer for which the
   * certificate was surrendered. "issued": a certificate event that records the transferee's new certificate.
   * "replaced": any other certificate event, such as a split.
   */
  kind: "endorsed" | "transferred" | "issued" | "replaced";
  /** The number of securities that the use takes from the certificate. 0 means all. */
  qty: number;
}

/** Sorts entries without a date last. */
const dateOrLast = (date: string) => date || "9999-99-99";

const createUse = {
  transfer: (entry: RegisterEntry): CertificateUse => ({
    entry,
    date: dateOrLast(transferDate(entry)),
    kind: entry.newCertIssued === "No" ? "endorsed" : "transferred",
    qty: num(entry.qty),
  }),
  certev: (entry: RegisterEntry): CertificateUse => ({
    entry,
    date: dateOrLast(str(entry.date)),
    kind: entry.eventType === "Issued on transfer" ? "issued" : "replaced",
    // An event with several originals, such as a consolidation, takes all securities of each of them.
    qty: splitList(entry.fromCert).length > 1 ? 0 : sumOf(certResults(entry).map(({ qty }) => num(qty))),
  }),
};
const sumOf = (quantities: readonly number[]) =>
  quantities.reduce((sum, qty) => removeFloatError(sum + qty), 0);

/**
 * The uses of each certificate, by date. On the same date, endorsements come first, then certificate events, then other
 * transfers.
 */
const groupUsesByNumber = memoizeByContext((ctx) => {
  const transfers = ctx
    .all("transfer")
    .map((entry) => ({ no: norm(entry.certNo), ...createUse.transfer(entry) }));
  const events = ctx
    .all("certev")
    .filter((entry) => certResults(entry).some(({ no }) => no))
    .flatMap((entry) =>
      splitList(entry.fromCert).map((no) => ({ no: norm(no), ...createUse.certev(entry) })),
    );
  const ordered = [
    ...transfers.filter(({ kind }) => kind === "endorsed"),
    ...events,
    ...transfers.filter(({ kind }) => kind !== "endorsed"),
  ];
  return groupBy(
    sortByText(ordered, ({ date }) => date),
    ({ no }) => no,
  );
});

/** A certificate immediately before an entry used it, with the holder and the number of securities at that time. */
export interface OriginalCertificate extends CertificateEntry {
  /** Whether earlier entries had taken all securities. */
  isUsedUp: boolean;
}

/** Finds the certificate with the number `no`, which `entry` names, as it was before this entry. */
export function findOriginal(
  ctx: RulesContext,
  register: keyof typeof createUse,
  entry: RegisterEntry,
  no: unknown,
): OriginalCertificate | undefined {
  const ownUse = createUse[register](entry);
  const [certificate] = resolveCertificates(certificatesOn(ctx).byNo.get(norm(no)), entry, ownUse.date);
  if (!certificate) return;
  const { qty, recId } = certificate;
  const uses = groupUsesByNumber(ctx).get(norm(no)) ?? [];
  const ownIndex = uses.findIndex((use) => use.entry.id === entry.id && use.date === ownUse.date);
  const earlierUses = uses.filter(
    (use, index) =>
      use.entry.id !== entry.id &&
      (use.date < ownUse.date || (use.date === ownUse.date && (ownIndex < 0 || index < ownIndex))),
  );
  // If the certificate is a duplicate with the number of its original, the uses before its issue concern the original.
  const usesSinceIssue = earlierUses.slice(earlierUses.findIndex((use) => use.entry.id === recId) + 1);
  // A set, because thousands of transfers may have the same certificate number, such as "Demat".
  const earlierIds = new Set(earlierUses.map((use) => use.entry.id));
  const transfers = certificate.transfers.filter(({ r }) => earlierIds.has(r.id));
  const { holder, folio } = stateAfterTransfers({ ...certificate, transfers });

  const sumOfKind = (kind: CertificateUse["kind"], uses: readonly CertificateUse[]) =>
    sumOf(uses.filter((use) => use.kind === kind).map((use) => use.qty || qty));
  // A transfer and the event that issues its new certificate concern the same securities, so they count only once.
  const sumOfTransfers = (uses: readonly CertificateUse[]) =>
    Math.max(sumOfKind("transferred", uses), sumOfKind("issued", uses));
  const ownTransfer: CertificateUse =
    ownUse.kind === "endorsed" ? { ...ownUse, kind: "transferred" } : ownUse;
  const transferredByOthers =
    ownUse.kind === "replaced"
      ? sumOfTransfers(usesSinceIssue)
      : sumOfTransfers([...usesSinceIssue, ownTransfer]) - (ownUse.qty || qty);
  const remaining = Math.max(
    removeFloatError(qty - sumOfKind("replaced", usesSinceIssue) - transferredByOthers),
    0,
  );
  const original = { ...certificate, holder, folio, isUsedUp: qty > 0 && !remaining };
  // It isn't recorded which distinctive numbers the remaining securities have.
  return remaining && remaining !== qty ? { ...original, qty: remaining, distFrom: 0, distTo: 0 } : original;
}

/** Reports an entry that uses a certificate after earlier entries have taken all its securities. */
export function usedUpCheck(
  { no, isUsedUp }: OriginalCertificate,
  date: unknown,
  bad: (message: string) => void,
) {
  const on = isDate(date) ? ` on ${fmtD(date)}` : "";
  if (isUsedUp)
    bad(`Certificate ${no} had no shares left${on}, because other entries had already used them.`);
}

/**
 * Warns if an entry names another holder or folio than its certificate had: either one of them was corrected since, or
 * the certificate's number is wrong. `difference` is the warning's last sentence.
 */
export function holderCheck(
  originals: readonly OriginalCertificate[],
  { holder, folio, date }: RegisterEntry,
  difference: string,
  warn: (message: string) => void,
) {
  const isDifferent = (one: unknown, other: unknown) =>
    norm(one) !== "" && norm(other) !== "" && norm(one) !== norm(other);
  const original = originals.find(
    (certificate) => isDifferent(certificate.holder, holder) || isDifferent(certificate.folio, folio),
  );
  if (!original) return;
  const heldBy = `${original.holder}${original.folio && ` (folio ${original.folio})`}`;
  const on = isDate(date) ? ` on ${fmtD(date)}` : "";
  warn(`Certificate ${original.no} was held by ${heldBy}${on}. ${difference}`);
}
