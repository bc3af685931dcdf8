import { useMemo } from "react";
import type { SecretarialRegister } from "@/contract/constants/secretarialRecords";
import { percentOf } from "@/rules/percentOf";
import { REGISTERS, SECRETARIAL_TABS, type SecretarialTab } from "@/rules/secretarial/catalogue";
import { docStats } from "@/rules/secretarial/common/evaluation";
import type { RulesContext } from "@/rules/secretarial/common/model";
import { cn } from "@/ui/kit/cn";
import { Pill } from "@/ui/modules/secretarial/register/Pill";
import { Section } from "./Card";

const TILES = SECRETARIAL_TABS.filter(({ group }) => group !== "Drafts");

/** How many of the documents that a register's entries must carry are there. */
function documentsOf(key: SecretarialTab["key"], ctx: RulesContext) {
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
  /** The tabs that need attention. */
  flags: ReadonlySet<string>;
  ctx: RulesContext;
  onOpen: (view: string) => void;
}

/** Every register with how far its documents are, and whether something in it needs attention. */
export function RegisterTiles({ ctx, flags, onOpen }: RegisterTilesProps) {
  const documents = useMemo(() => new Map(TILES.map(({ key }) => [key, documentsOf(key, ctx)])), [ctx]);
  return (
    <Section title="Registers">
      <div className="grid grid-cols-4 gap-px border-faint border-t bg-[var(--border-faint)]">
        {TILES.map(({ key, short, derived }) => {
          const { have, total } = documents.get(key)!;
          const count = ctx.all(key as SecretarialRegister).length;
          const share = percentOf(have, total);
          return (
            <button
              key={key}
              type="button"
              className="grid min-w-0 grid-rows-[20px_4px_20px] gap-1.5 bg-card px-4 py-2.5 text-left -outline-offset-2 hover:bg-tint max-[1279px]:px-3"
              onClick={() => onOpen(key)}
            >
              <strong className="truncate font-semibold text-primary">{short}</strong>
              {!derived && (
                <span className="h-1 overflow-hidden rounded-full bg-search">
                  <span
                    className={cn("block h-full rounded-full", share === 100 ? "bg-green" : "bg-blue")}
                    style={{ width: `${share}%` }}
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
    </Section>
  );
}
