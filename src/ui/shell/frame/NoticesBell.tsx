import { Bell, BellRing, Megaphone } from "lucide-react";
import { Popover } from "radix-ui";
import type { NoticePriority } from "@/contract/constants/notices";
import { type UiNotice, useNotices } from "@/ui/data/notices";
import { Badge } from "@/ui/kit/Badge";
import type { HueName } from "@/ui/kit/hues";
import { IconTile } from "@/ui/kit/IconTile";
import { POPUP_PROPS } from "@/ui/kit/overlays/popupProps";
import { RoundButton } from "@/ui/kit/RoundButton";
import { QueryState } from "@/ui/records/QueryState";

const PRIORITY_HUE = { Urgent: "red", Important: "orange", Normal: "blue" } as const satisfies Record<
  NoticePriority,
  HueName
>;

/** The top bar's bell, which opens a list of the firm's current notices. */
export function NoticesBell() {
  const query = useNotices();
  const { data: notices = [] } = query;
  return (
    <Popover.Root>
      <div className="relative">
        <Popover.Trigger asChild>
          <RoundButton icon={Bell} iconSize={17} title="Notifications" aria-label="Notifications" />
        </Popover.Trigger>
        {notices.length > 0 && (
          <span className="pointer-events-none absolute top-2 right-2 rounded-full bg-search p-0.5">
            <span className="block size-2 rounded-full bg-red" />
          </span>
        )}
      </div>
      <Popover.Portal>
        <Popover.Content
          aria-label="Notifications"
          align="end"
          sideOffset={6}
          {...POPUP_PROPS}
          className="z-10 flex max-h-(--radix-popover-content-available-height) w-95 flex-col overflow-hidden rounded-card border border-popover bg-card shadow-popover outline-none"
        >
          <header className="flex shrink-0 items-center gap-2 border-faint border-b px-4 py-3">
            <h2 className="font-bold text-heading text-primary">Notifications</h2>
            {notices.length > 0 && <Badge variant="blue">{notices.length} new</Badge>}
          </header>
          <QueryState query={query} noun="notices">
            <NoticeList notices={notices} />
          </QueryState>
        </Popover.Content>
      </Popover.Portal>
    </Popover.Root>
  );
}

const NoticeList = ({ notices }: { notices: UiNotice[] }) =>
  notices.length > 0 ? (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll the list
    <ul tabIndex={0} className="max-h-105 overflow-y-auto -outline-offset-2">
      {notices.map((notice) => (
        <NoticeRow key={notice.id} {...notice} />
      ))}
    </ul>
  ) : (
    <div className="flex flex-col items-center px-4 py-8 text-center">
      <IconTile icon={BellRing} hue="green" size={42} shape="circle" />
      <p className="mt-3 font-semibold text-primary">You're all caught up</p>
      <p className="text-faint">New notices from your firm show up here.</p>
    </div>
  );

function NoticeRow({ title, body, priority, postedBy, postedAt }: UiNotice) {
  const hue = PRIORITY_HUE[priority];
  return (
    <li className="flex gap-3 border-faintest px-4 py-3 not-first:border-t">
      <IconTile icon={Megaphone} hue={hue} shape="circle" />
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <p className="truncate font-semibold text-primary">{title}</p>
          {priority !== "Normal" && <Badge variant={hue}>{priority}</Badge>}
        </div>
        <p className="line-clamp-2 break-words">{body}</p>
        <p className="mt-0.5 text-faint text-small">
          {postedBy} · {postedAt}
        </p>
      </div>
    </li>
  );
}
