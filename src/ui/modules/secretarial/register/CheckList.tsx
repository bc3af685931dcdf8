import type { RegisterCheck } from "@/rules/secretarial/common/model";
import { cn } from "@/ui/kit/cn";

const LEVELS: Record<RegisterCheck["lv"], { tag: string; rowClass: string; tagClass: string }> = {
  bad: { tag: "ISSUE", rowClass: "border-danger-tint bg-danger-tint", tagClass: "text-danger" },
  warn: { tag: "CHECK", rowClass: "border-warning-tint bg-warning-tint", tagClass: "text-warning" },
  info: { tag: "NOTE", rowClass: "border-faint bg-header", tagClass: "text-subtle" },
};

interface CheckListProps {
  /** `src` describes the entry that a finding is about, for lists with findings about several entries. */
  checks: readonly (RegisterCheck & { src?: string })[];
  /** Called with the index of the clicked finding. Without this function, the findings can't be clicked. */
  onOpen?: (index: number) => void;
}

/** Lists the findings of the registers' checks. */
export const CheckList = ({ checks, onOpen }: CheckListProps) => (
  <ul>
    {checks.map(({ lv, m, src }, index) => {
      const { tag, rowClass, tagClass } = LEVELS[lv];
      const className = cn(
        "flex w-full gap-3 border px-3 py-1.25 text-left text-control text-secondary leading-5",
        rowClass,
      );
      const content = (
        <>
          <b className={cn("w-10 shrink-0 font-mono font-semibold text-micro leading-5", tagClass)}>{tag}</b>
          <span className="min-w-0 wrap-anywhere">
            {m}
            {src && <small className="text-small text-subtle">{`\u00a0\u00a0—\u00a0 ${src}`}</small>}
          </span>
        </>
      );
      return (
        <li
          // biome-ignore lint/suspicious/noArrayIndexKey: two findings may be equal
          key={index}
          className="-mt-px [contain-intrinsic-height:auto_32px] [content-visibility:auto] *:rounded-none first:[&>:is(button,p)]:rounded-t-control last:[&>:is(button,p)]:rounded-b-control"
        >
          {onOpen ? (
            <button
              type="button"
              className={cn(className, "-outline-offset-2 hover:brightness-97")}
              onClick={() => onOpen(index)}
            >
              {content}
            </button>
          ) : (
            <p className={className}>{content}</p>
          )}
        </li>
      );
    })}
  </ul>
);
