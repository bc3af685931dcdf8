import { useQuery } from "@tanstack/react-query";
import type { Notice } from "@/contract/notices";
import type { PageInput } from "@/contract/registry";
import { formatDateTime } from "@/ui/kit/dates";
import { callApi } from "./engine/callApi";
import { byId, useChange } from "./engine/useChange";

/** A notice as the board shows it: `postedAt` reads "05 Apr 2026 · 9:30 am". */
export type UiNotice = Omit<Notice, "audience" | "pinned">;

const toUiNotice = ({ id, title, body, priority, postedBy, postedAt, expiresOn }: Notice): UiNotice => ({
  id,
  title,
  body,
  priority,
  postedBy,
  postedAt: formatDateTime(postedAt).replace(", ", " · "),
  expiresOn,
});

interface NoticesQuery {
  /** Expired notices too. */
  history?: boolean;
}

const noticesHttpSource = {
  list: async ({ history }: NoticesQuery = {}) => {
    const { items } = await callApi("notices.list", history ? { history } : {});
    return items.map(toUiNotice);
  },
};

export const useNotices = ({ history = false }: NoticesQuery = {}) =>
  useQuery({
    queryKey: ["notices", "list", history],
    queryFn: () => noticesHttpSource.list({ history }),
  });

export const useCreateNotice = () =>
  useChange(
    "notices.create",
    async (send, notice: PageInput<"notices.create">) => toUiNotice(await send(notice)),
    { isAwaited: false },
  );
export const useDeleteNotice = () => useChange("notices.delete", byId);
