import type { RegisterCheck } from "@/rules/secretarial/common/model";
import { cn } from "@/ui/kit/cn";

const CHECK: Record<RegisterCheck["lv"], { tag: string; row: string; word: string }> = {
  bad: { tag: "ISSUE", row: "border-danger-tint bg-danger-tint", word: "text-danger" },
  warn: { tag: "CHECK", row: "border-warning-tint bg-warning-tint", word: "text-warning" },
  info: { tag: "NOTE", row: "border-faint bg-header", word: "text-subtle" },
};

interface CheckListProps {
  /** With where each comes from, when the list is about more than one entry. */
  checks: readonly (RegisterCheck & { src?: string })[];
  /** Makes each a button. Called with its place in the list. */
  onOpen?: (index: number) => void;
}

/** What the rules have found, in the order given. */
export const CheckList = ({ checks, onOpen }: CheckListProps) => (
  <ul>
    {checks.map(({ lv, m, src }, index) => {
      const { tag, row, word } = CHECK[lv];
      const look = cn(
        "flex w-full gap-3 border px-3 py-1.25 text-left text-control text-secondary leading-5",
        row,
      );
      const content = (
        <>
          <b className={cn("w-10 shrink-0 font-mono font-semibold text-micro leading-5", word)}>{tag}</b>
          <span className="min-w-0 wrap-anywhere">
            {m}
            {src && <small className="text-small text-subtle">{`\u00a0\u00a0—\u00a0 ${src}`}</small>}
          </span>
        </>
      );
      return (
        <li
          // biome-ignore lint/suspicious/noArrayIndexKey: two checks may say the same
          key={index}
          className="-mt-px [contain-intrinsic-height:auto_32px] [content-visibility:auto] *:rounded-none first:[&>:is(button,p)]:rounded-t-control last:[&>:is(button,p)]:rounded-b-control"
        >
          {onOpen ? (
            <button
              type="button"
              className={cn(look, "-outline-offset-2 hover:brightness-97")}
              onClick={() => onOpen(index)}
            >
              {content}
            </button>
          ) : (
            <p className={look}>{content}</p>
          )}
        </li>
      );
    })}
  </ul>
);
