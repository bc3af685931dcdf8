import { useQuery } from "@tanstack/react-query";
import type { Notice } from "@/contract/notices";
import type { RendererInput } from "@/contract/registry";
import { formatDateTime } from "@/ui/kit/dates";
import { callApi } from "./api/callApi";
import { sendId, useApiMutation } from "./api/useApiMutation";

/** A notice as shown on the notice board. `postedAt` has the form "05 Apr 2026 · 9:30 am". */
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
  /** Whether to include expired notices. */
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
  useApiMutation(
    "notices.create",
    async (send, notice: RendererInput<"notices.create">) => toUiNotice(await send(notice)),
    { waitsForRefresh: false },
  );
export const useDeleteNotice = () => useApiMutation("notices.delete", sendId);
