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

/** What an entry does with a certificate that it names. */
interface Use {
  entry: RegisterEntry;
  date: string;
  /** An endorsement takes nothing. "issued" is a transfer's new certificate that has an entry of its own. */
  kind: "endorsed" | "transferred" | "issued" | "replaced";
  /** How many securities it takes; 0 is all. */
  qty: number;
}

/** What has no date yet comes last. */
const dated = (date: string) => date || "9999-99-99";

const USE_IN = {
  transfer: (entry: RegisterEntry): Use => ({
    entry,
    date: dated(transferDate(entry)),
    kind: entry.newCertIssued === "No" ? "endorsed" : "transferred",
    qty: num(entry.qty),
  }),
  certev: (entry: RegisterEntry): Use => ({
    entry,
    date: dated(str(entry.date)),
    kind: entry.eventType === "Issued on transfer" ? "issued" : "replaced",
    // Of several originals each goes as a whole.
    qty: splitList(entry.fromCert).length > 1 ? 0 : sumOf(certResults(entry).map(({ qty }) => num(qty))),
  }),
};
const sumOf = (quantities: readonly number[]) =>
  quantities.reduce((sum, qty) => removeFloatError(sum + qty), 0);

/** The uses of each certificate by date: on one day endorsements, then events, then what leaves with a transfer. */
const usesByNo = memoizeByContext((ctx) => {
  const transfers = ctx
    .all("transfer")
    .map((entry) => ({ no: norm(entry.certNo), ...USE_IN.transfer(entry) }));
  const events = ctx
    .all("certev")
    .filter((entry) => certResults(entry).some(({ no }) => no))
    .flatMap((entry) => splitList(entry.fromCert).map((no) => ({ no: norm(no), ...USE_IN.certev(entry) })));
  const inOrder = [
    ...transfers.filter(({ kind }) => kind === "endorsed"),
    ...events,
    ...transfers.filter(({ kind }) => kind !== "endorsed"),
  ];
  return groupBy(
    sortByText(inOrder, ({ date }) => date),
    ({ no }) => no,
  );
});

/** A certificate as the entry that names it found it on its date: whose it was, and how much was left of it. */
export interface OriginalCertificate extends CertificateEntry {
  /** The entries before had taken all. */
  isUsedUp: boolean;
}

export function findOriginal(
  ctx: RulesContext,
  register: keyof typeof USE_IN,
  entry: RegisterEntry,
  no: unknown,
): OriginalCertificate | undefined {
  const own = USE_IN[register](entry);
  const [certificate] = resolveCertificates(certificatesOn(ctx).byNo.get(norm(no)), entry, own.date);
  if (!certificate) return;
  const { qty, recId } = certificate;
  const uses = usesByNo(ctx).get(norm(no)) ?? [];
  const place = uses.findIndex((use) => use.entry.id === entry.id && use.date === own.date);
  const earlier = uses.filter(
    (use, index) =>
      use.entry.id !== entry.id &&
      (use.date < own.date || (use.date === own.date && (place < 0 || index < place))),
  );
  // What came before a duplicate took the certificate that it replaces.
  const before = earlier.slice(earlier.findIndex((use) => use.entry.id === recId) + 1);
  // A set, because thousands of transfers may have the same certificate number, such as "Demat".
  const earlierIds = new Set(earlier.map((use) => use.entry.id));
  const transfers = certificate.transfers.filter(({ r }) => earlierIds.has(r.id));
  const { holder, folio } = stateAfterTransfers({ ...certificate, transfers });

  const takenBy = (kind: Use["kind"], uses: readonly Use[]) =>
    sumOf(uses.filter((use) => use.kind === kind).map((use) => use.qty || qty));
  // A transfer and the certificate that was issued on it speak of the same securities.
  const given = (uses: readonly Use[]) => Math.max(takenBy("transferred", uses), takenBy("issued", uses));
  const transfer: Use = own.kind === "endorsed" ? { ...own, kind: "transferred" } : own;
  const others = own.kind === "replaced" ? given(before) : given([...before, transfer]) - (own.qty || qty);
  const left = Math.max(removeFloatError(qty - takenBy("replaced", before) - others), 0);
  const found = { ...certificate, holder, folio, isUsedUp: qty > 0 && !left };
  // Which numbers a part of it has isn't known.
  return left && left !== qty ? { ...found, qty: left, distFrom: 0, distTo: 0 } : found;
}

/** Tells when an entry takes what others had taken before. */
export function usedUpCheck(
  { no, isUsedUp }: OriginalCertificate,
  date: unknown,
  bad: (message: string) => void,
) {
  const on = isDate(date) ? ` on ${fmtD(date)}` : "";
  if (isUsedUp) bad(`Certificate ${no} had no shares left${on}: other entries had taken them.`);
}

/** Tells when an entry names somebody else than who held the certificate: one was corrected since, or the number is wrong. */
export function holderCheck(
  originals: readonly OriginalCertificate[],
  { holder, folio, date }: RegisterEntry,
  otherwise: string,
  warn: (message: string) => void,
) {
  const isOther = (one: unknown, other: unknown) =>
    norm(one) !== "" && norm(other) !== "" && norm(one) !== norm(other);
  const original = originals.find((held) => isOther(held.holder, holder) || isOther(held.folio, folio));
  if (!original) return;
  const named = `${original.holder}${original.folio && ` (folio ${original.folio})`}`;
  const on = isDate(date) ? ` on ${fmtD(date)}` : "";
  warn(`Certificate ${original.no} was held by ${named}${on}. ${otherwise}`);
}
