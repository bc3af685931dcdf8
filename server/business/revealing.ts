import type { MemberRequest } from "@server/door/answers";
import { firmWith } from "@server/door/reach";
import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import { settingOf } from "@server/store/settings";
import type { RecordOf } from "@server/store/tables";
import { isOpen } from "@/rules/tasks/isOpen";
import { peopleOf } from "./tasks";

const MODULES = { clientPasswords: "passwords", dsc: "dsc" } as const;

/**
 * A record whose stored password the caller may read. That takes a right of its own, unless the firm shows passwords to
 * all who see the register. Whoever works for a client right now needs his as much as the client's own people, unless he
 * has put himself on that work.
 */
export function needReveal<N extends keyof typeof MODULES>(
  request: MemberRequest,
  table: N,
  id: string,
): RecordOf<N> {
  const { passwordMasking } = settingOf(request.firm, "access_controls");
  const firm = firmWith(request, `${MODULES[table]}:${passwordMasking ? "reveal" : "view"}`);
  const known = firm.whole.get(table, id);
  if (known && worksFor(firm, request.caller.id, known.clientId)) return known;
  const record = firm.need(table, id);
  if (firm.isCovered(table, record)) return record;
  throw new Refusal(
    "forbidden",
    "This client isn't among those whose passwords you may reveal. Ask a colleague to assign you to it.",
  );
}

const worksFor = ({ whole }: Firm, userId: string, clientId: string): boolean =>
  whole
    .list("tasks", { clientId })
    .some((task) => isOpen(task) && peopleOf(task).has(userId) && whole.giverOf(task.id, userId) !== userId);
