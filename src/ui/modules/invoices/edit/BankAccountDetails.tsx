import type { BankAccount } from "@/contract/bankAccounts";

/** The bank account's details that are printed on the document. */
export function BankAccountDetails({ account }: { account: BankAccount }) {
  const { bankName, accountName, accountNumber, ifsc, branch, accountType, isPrimary } = account;
  const details = [
    ["Bank", bankName],
    ["Account Name", accountName],
    ["Account Number", accountNumber],
    ["IFSC", ifsc],
    ["Branch", branch],
    ["Account Type", accountType],
    ["Priority", isPrimary ? "Primary" : "Secondary"],
    ["Currency Code", "INR"],
  ];
  return (
    <dl className="mt-3 grid grid-cols-[auto_minmax(0,1fr)] gap-x-3 gap-y-0.5 px-3 text-small leading-[18px]">
      {details.map(
        ([label, value]) =>
          value && (
            <div key={label} className="contents">
              <dt className="text-subtle">{label}:</dt>
              <dd className="text-primary wrap-anywhere">{value}</dd>
            </div>
          ),
      )}
    </dl>
  );
}
