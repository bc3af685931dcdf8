import { useMemo } from "react";
import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import { percentOf } from "@/rules/percentOf";
import { REGISTERS, SECRETARIAL_TABS, type SecretarialTab } from "@/rules/secretarial/catalogue";
import { docStats } from "@/rules/secretarial/common/evaluation";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { cn } from "@/ui/kit/cn";
import { Pill } from "@/ui/modules/secretarial/register/Pill";
import { CardSection } from "./Card";

const TILE_TABS = SECRETARIAL_TABS.filter(({ group }) => group !== "Drafts");

/** Counts the documents that a register's entries require (`total`), and those that are uploaded (`have`). */
function countDocuments(key: SecretarialTab["key"], ctx: RulesContext) {
  const register = key as SecretarialRegister;
  const sum = { have: 0, total: 0 };
  const def = REGISTERS[register];
  if (!def) return sum;
  for (const entry of ctx.all(register)) {
    const { have, total } = docStats(def, entry, ctx, ctx.filesFor?.(entry.id) ?? {});
    sum.have += have;
    sum.total += total;
  }
  return sum;
}

interface RegisterTilesProps {
  /** The keys of the tabs that need attention. */
  flags: ReadonlySet<string>;
  ctx: RulesContext;
  onSelectView: (view: string) => void;
}

/** A tile for each register, with its number of entries and the progress of their documents. */
export function RegisterTiles({ ctx, flags, onSelectView }: RegisterTilesProps) {
  const documentCounts = useMemo(
    () => new Map(TILE_TABS.map(({ key }) => [key, countDocuments(key, ctx)])),
    [ctx],
  );
  return (
    <CardSection title="Registers">
      <div className="grid grid-cols-4 gap-px border-faint border-t bg-[var(--border-faint)]">
        {TILE_TABS.map(({ key, short, derived }) => {
          const { have, total } = documentCounts.get(key)!;
          const count = ctx.all(key as SecretarialRegister).length;
          const percent = percentOf(have, total);
          return (
            <button
              key={key}
              type="button"
              className="grid min-w-0 grid-rows-[20px_4px_20px] gap-1.5 bg-card px-4 py-2.5 text-left -outline-offset-2 hover:bg-tint max-[1279px]:px-3"
              onClick={() => onSelectView(key)}
            >
              <strong className="truncate font-semibold text-primary">{short}</strong>
              {!derived && (
                <span className="h-1 overflow-hidden rounded-full bg-search">
                  <span
                    className={cn("block h-full rounded-full", percent === 100 ? "bg-green" : "bg-blue")}
                    style={{ width: `${percent}%` }}
                  />
                </span>
              )}
              <span className="row-start-3 flex items-center justify-between gap-2 whitespace-nowrap text-small text-subtle">
                {derived ? "Derived" : `${count} ${count === 1 ? "entry" : "entries"}`}
                {!derived &&
                  (flags.has(key) ? (
                    <Pill tone="bad">attention</Pill>
                  ) : (
                    <span>{total > 0 ? `${have}/${total} docs` : "no docs yet"}</span>
                  ))}
              </span>
            </button>
          );
        })}
      </div>
    </CardSection>
  );
}
