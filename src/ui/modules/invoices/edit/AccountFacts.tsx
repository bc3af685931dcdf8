import type { BankAccount } from "@/contract/bankAccounts";

/** An account as the document will name it. */
export function AccountFacts({ account }: { account: BankAccount }) {
  const { bankName, accountName, accountNumber, ifsc, branch, accountType, isPrimary } = account;
  const facts = [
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
      {facts.map(
        ([name, fact]) =>
          fact && (
            <div key={name} className="contents">
              <dt className="text-subtle">{name}:</dt>
              <dd className="text-primary wrap-anywhere">{fact}</dd>
            </div>
          ),
      )}
    </dl>
  );
}
