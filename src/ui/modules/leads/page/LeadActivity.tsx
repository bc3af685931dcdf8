import { MessagesSquare, Paperclip, Send, Smile } from "lucide-react";
import { useRef } from "react";
import type { AuditLogEntry } from "@/contract/auditLog";
import { useAuditLog } from "@/ui/data/auditLog";
import { useLogLeadActivity } from "@/ui/data/leads";
import { Avatar } from "@/ui/kit/Avatar";
import { Button } from "@/ui/kit/Button";
import { formatDateTime } from "@/ui/kit/dates";
import { EmptyState } from "@/ui/kit/EmptyState";
import { PillRadioGroup } from "@/ui/kit/fields/PillRadioGroup";
import { Textarea } from "@/ui/kit/fields/Textarea";
import { Icon } from "@/ui/kit/Icon";
import { initialsOf } from "@/ui/kit/text";
import { useTabState } from "@/ui/navigation/useTabState";
import { UnavailableRecordNote } from "@/ui/records/OpenRecord";
import { QueryState } from "@/ui/records/QueryState";
import { useComposer } from "@/ui/records/useComposer";
import { useSaving } from "@/ui/records/useSaving";

const ACTION_LABEL: Record<string, string> = {
  "lead.created": "created this lead",
  "lead.updated": "updated this lead",
  "lead.scoreUpdated": "updated the lead score",
  "lead.deleted": "deleted this lead",
  "lead.convertedToClient": "converted this lead to a client",
  "lead.note": "logged a note",
  "lead.call": "logged a call",
  "lead.email": "logged an email",
  "lead.whatsapp": "logged a WhatsApp message",
};

/** The kinds of entries that the user can add to the activity, by their labels. */
const KINDS = {
  Note: { kind: "note", placeholder: "Log a note — key details, observations, next steps…" },
  Call: { kind: "call", placeholder: "Log a call — who you spoke to, what was discussed…" },
  Email: { kind: "email", placeholder: "Log an email — summary of what was sent…" },
} as const;
const KIND_LABELS = Object.keys(KINDS) as (keyof typeof KINDS)[];

/** A lead's activity, with the newest entry at the bottom, and a text field to add notes, calls and emails. */
export function LeadActivity({ leadId }: { leadId: string }) {
  const query = useAuditLog("lead", leadId);
  const scrollContainer = useRef<HTMLDivElement>(null);
  return (
    <section className="flex min-h-0 flex-col overflow-hidden rounded-card border border-faint bg-card shadow-card">
      <h2 className="flex h-11 shrink-0 items-center border-faint border-b px-4 font-bold text-base text-primary">
        Recent Activity
      </h2>
      {/* With `flex-col-reverse`, the list starts at its end and stays there when entries are added. */}
      <div
        ref={scrollContainer}
        role="log"
        aria-label="Recent Activity"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: lets the arrow keys scroll the list
        tabIndex={0}
        className="-outline-offset-2 flex min-h-0 flex-1 flex-col-reverse overflow-y-auto pr-1.5 pl-4 [scrollbar-gutter:stable]"
      >
        {query.data?.length ? (
          <ul className="mt-1.5 mb-auto">
            {query.data.toReversed().map((entry) => (
              <ActivityEntry key={entry.id} entry={entry} />
            ))}
          </ul>
        ) : (
          <div className="my-auto">
            <QueryState query={query} noun="the activity">
              <EmptyState icon={MessagesSquare} title="No activity yet" />
            </QueryState>
          </div>
        )}
      </div>
      <ActivityComposer leadId={leadId} onLogged={() => scrollContainer.current?.scrollTo({ top: 0 })} />
    </section>
  );
}

function ActivityEntry({ entry }: { entry: AuditLogEntry }) {
  const { actorUserId, action, summary, occurredAt, metadata } = entry;
  const actor = actorUserId ? (entry.actorName ?? "Someone") : "System";
  const content = (metadata as { content?: unknown } | null | undefined)?.content;
  return (
    <li className="grid grid-cols-[28px_1fr] gap-x-3 gap-y-0.5 py-1.5">
      <Avatar initials={initialsOf(actor)} />
      <p className="wrap-anywhere self-center">
        <strong className="font-semibold text-primary">{actor}</strong>{" "}
        {ACTION_LABEL[action] ?? summary ?? action}{" "}
        <time dateTime={occurredAt} className="ml-1 text-faint text-small">
          {formatDateTime(occurredAt)}
        </time>
      </p>
      {typeof content === "string" && (
        <blockquote className="wrap-anywhere col-start-2 w-fit max-w-150 whitespace-pre-wrap rounded-card rounded-tl-[4px] bg-header px-3 py-2 text-secondary">
          {content}
        </blockquote>
      )}
    </li>
  );
}

/** Adds a note, a call or an email to the lead's activity. */
function ActivityComposer({ leadId, onLogged }: { leadId: string; onLogged: () => void }) {
  const logActivity = useLogLeadActivity();
  const { text, setText, body, unavailableReason, removeSent } = useComposer(`lead ${leadId} log`);
  const [kindLabel, setKindLabel] = useTabState<keyof typeof KINDS>("logKind", "Note");
  const { kind, placeholder } = KINDS[kindLabel];
  const { save, isSaving } = useSaving(() => logActivity.mutateAsync({ id: leadId, kind, content: body }), {
    errorTitle: "Could not save log",
    close: () => {
      removeSent();
      onLogged();
    },
  });

  return (
    <div className="shrink-0 border-faint border-t px-4 py-3 short:py-2">
      <Textarea
        aria-label={kindLabel}
        placeholder={placeholder}
        value={text}
        onChange={(event) => setText(event.target.value)}
        className="h-19 resize-none short:h-9"
      />
      <div className="mt-2 flex items-center gap-3">
        <PillRadioGroup
          aria-label="Kind"
          options={KIND_LABELS}
          value={kindLabel}
          onValueChange={setKindLabel}
        />
        {unavailableReason && <UnavailableRecordNote reason={unavailableReason} />}
        <Icon icon={Paperclip} color="ghost" className="ml-auto" />
        <Icon icon={Smile} color="ghost" />
        <Button variant="tinted" disabled={isSaving || !body || !!unavailableReason} onClick={() => save()}>
          <Icon icon={Send} size={13} />
          Log
        </Button>
      </div>
    </div>
  );
}
