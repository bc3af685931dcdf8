import { useQuery } from "@tanstack/react-query";
import type { Notice } from "@/contract/notices";
import type { PageInput } from "@/contract/registry";
import { formatDateTime } from "@/ui/kit/dates";
import { callApi } from "./engine/callApi";
import { useChange } from "./engine/useChange";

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
  create: async (input: PageInput<"notices.create">) => toUiNotice(await callApi("notices.create", input)),
  remove: (id: string) => callApi("notices.delete", { id }),
};

export const useNotices = ({ history = false }: NoticesQuery = {}) =>
  useQuery({
    queryKey: ["notices", "list", history],
    queryFn: () => noticesHttpSource.list({ history }),
  });

export const useCreateNotice = () => useChange(noticesHttpSource.create, "notices", { isAwaited: false });
export const useDeleteNotice = () => useChange(noticesHttpSource.remove, "notices", { isAwaited: false });
