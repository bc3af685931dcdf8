import { useInfiniteQuery, useMutation, useQuery } from "@tanstack/react-query";
import type { EmailFolder, EmailPseudoFolder } from "@/contract/choices/emailMessages";
import type { PageInput } from "@/contract/registry";
import { aFewAtATime } from "./engine/aFewAtATime";
import { callApi } from "./engine/callApi";
import { ALREADY_OLD, queryClient } from "./engine/queryClient";
import { isOld, refreshKeys } from "./engine/refresh";
import { useSendForm } from "./engine/useChange";

// Every list and every thread is read from the mailbox itself, at the user's provider. That takes seconds, so they load
// when they are first shown, when the user asks for it, and when he has changed something.

const EMAIL_PAGE_SIZE = 25;
const COUNTS_EVERY_MS = 45_000;

export const emailHttpSource = {
  listAccounts: async () => (await callApi("emailAccounts.list", {})).items,
  connectAccount: (input: PageInput<"emailAccounts.connect">) => callApi("emailAccounts.connect", input),
  listMessages: (input: PageInput<"emailMessages.list">) => callApi("emailMessages.list", input),
  getThread: async (id: string) => (await callApi("emailMessages.thread", { id })).items,
  updateFlags: (input: PageInput<"emailMessages.updateFlags">) => callApi("emailMessages.updateFlags", input),
  archive: (id: string) => callApi("emailMessages.archive", { id }),
  remove: (id: string) => callApi("emailMessages.delete", { id }),
  permanentlyDelete: (id: string) => callApi("emailMessages.permanentDelete", { id }),
  restore: (id: string) => callApi("emailMessages.restore", { id }),
  getFolderCounts: async (accountId: string) =>
    (await callApi("emailMessages.folderCounts", { accountId })).folders,
  /** It never changes: a photo that the text shows isn't fetched once more to be saved or forwarded. */
  getAttachment: (id: string, index: number) =>
    queryClient.fetchQuery({
      queryKey: ["emailAttachment", id, index],
      queryFn: () => callApi("emailMessages.attachment", { id, index }),
      staleTime: Number.POSITIVE_INFINITY,
    }),
};

/** Neither time nor a look at another screen makes it old. */
const untilChanged = (query: object): number => (isOld(query) ? ALREADY_OLD : Number.POSITIVE_INFINITY);

/** The user's own mailboxes. */
export const useEmailAccounts = () =>
  useQuery({ queryKey: ["emailAccounts"], queryFn: emailHttpSource.listAccounts });

interface MessagesQuery {
  folder: EmailFolder;
  search: string;
  /** Takes the place of the folder. */
  pseudoFolder?: EmailPseudoFolder;
}

/** A folder or what is found in it, the newest first and a page at a time. New mail may bring one on two pages. */
export const useEmailMessages = (
  accountId: string | undefined,
  { folder, search, pseudoFolder }: MessagesQuery,
) =>
  useInfiniteQuery({
    queryKey: ["emailMessages", accountId, folder, search, pseudoFolder],
    queryFn: ({ pageParam: offset }) =>
      emailHttpSource.listMessages({
        accountId: accountId!,
        folder,
        search: search || undefined,
        pseudoFolder,
        limit: EMAIL_PAGE_SIZE,
        offset,
      }),
    enabled: accountId !== undefined,
    initialPageParam: 0,
    getNextPageParam: ({ hasMore }, pages) => (hasMore ? pages.length * EMAIL_PAGE_SIZE : null),
    staleTime: untilChanged,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });

/** The whole conversation that a message belongs to, oldest first. */
export const useEmailThread = (messageId: string | undefined) =>
  useQuery({
    queryKey: ["emailThread", messageId],
    queryFn: () => emailHttpSource.getThread(messageId!),
    enabled: messageId !== undefined,
    staleTime: untilChanged,
    refetchOnWindowFocus: false,
  });

export const useEmailFolderCounts = (accountId: string | undefined) =>
  useQuery({
    queryKey: ["emailFolderCounts", accountId],
    queryFn: () => emailHttpSource.getFolderCounts(accountId!),
    enabled: accountId !== undefined,
    refetchInterval: COUNTS_EVERY_MS,
  });

export const useConnectEmailAccount = () =>
  useMutation({
    mutationFn: emailHttpSource.connectAccount,
    onSuccess: () => {
      // Connected again with a new password, it can be read again.
      showSorted();
      return refreshKeys(["emailAccounts"]);
    },
  });

// Nobody waits for the mailbox to be read again once his change is made.
const showSorted = () => void refreshKeys(["emailMessages"], ["emailFolderCounts"]);
const showChanged = () => void refreshKeys(["emailMessages"], ["emailThread"], ["emailFolderCounts"]);

export const useSendEmail = () =>
  useMutation({ mutationFn: useSendForm("emailMessages.send"), onSuccess: showChanged });
export const useUpdateEmailFlags = () =>
  useMutation({ mutationFn: emailHttpSource.updateFlags, onSuccess: showChanged });
export const useArchiveEmail = () =>
  useMutation({ mutationFn: emailHttpSource.archive, onSuccess: showSorted });
/** Puts it into "Trash". */
export const useDeleteEmail = () =>
  useMutation({ mutationFn: emailHttpSource.remove, onSuccess: showSorted });
export const usePermanentlyDeleteEmail = () =>
  useMutation({ mutationFn: emailHttpSource.permanentlyDelete, onSuccess: showSorted });
export const useRestoreEmail = () =>
  useMutation({ mutationFn: emailHttpSource.restore, onSuccess: showSorted });

/** A mailbox does one thing after the other, and what waits for long is given up: more would only wait. */
const SORTED_AT_ONCE = 3;

/** Sorts each of many, whatever becomes of the others, and shows it once at the end. */
const useSortEmails = (sort: (id: string) => Promise<unknown>) =>
  useMutation({
    mutationFn: async (ids: string[]) => {
      const failures: unknown[] = [];
      await aFewAtATime(ids, (id) => sort(id).catch((error) => failures.push(error)), SORTED_AT_ONCE);
      if (failures.length > 0) throw failures[0];
      return ids;
    },
    onSettled: showSorted,
  });
export const useRestoreEmails = () => useSortEmails(emailHttpSource.restore);
export const usePermanentlyDeleteEmails = () => useSortEmails(emailHttpSource.permanentlyDelete);
