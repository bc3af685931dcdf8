import { useInfiniteQuery, useMutation, useQuery } from "@tanstack/react-query";
import type { EmailFolder, EmailPseudoFolder } from "@/contract/constants/emailMessages";
import type { RendererInput } from "@/contract/registry";
import { callApi } from "./api/callApi";
import { forEachConcurrently } from "./api/forEachConcurrently";
import { ALWAYS_STALE, queryClient } from "./api/queryClient";
import { isStale, refreshByKey } from "./api/refresh";
import { useSendForm } from "./api/useApiMutation";

// Folders and threads are read from the mail provider, which takes seconds. So they are only loaded when they are
// first shown, when the user refreshes them, and after the user's own changes.

const EMAIL_PAGE_SIZE = 25;
const COUNTS_INTERVAL_MS = 45_000;

export const emailHttpSource = {
  listAccounts: async () => (await callApi("emailAccounts.list", {})).items,
  connectAccount: (input: RendererInput<"emailAccounts.connect">) => callApi("emailAccounts.connect", input),
  listMessages: (input: RendererInput<"emailMessages.list">) => callApi("emailMessages.list", input),
  getThread: async (id: string) => (await callApi("emailMessages.thread", { id })).items,
  updateFlags: (input: RendererInput<"emailMessages.updateFlags">) =>
    callApi("emailMessages.updateFlags", input),
  archive: (id: string) => callApi("emailMessages.archive", { id }),
  remove: (id: string) => callApi("emailMessages.delete", { id }),
  permanentlyDelete: (id: string) => callApi("emailMessages.permanentDelete", { id }),
  restore: (id: string) => callApi("emailMessages.restore", { id }),
  getFolderCounts: async (accountId: string) =>
    (await callApi("emailMessages.folderCounts", { accountId })).folders,
  /**
   * Attachments never change, so they stay cached: saving or forwarding an image that is already shown needs no
   * second download.
   */
  getAttachment: (id: string, index: number) =>
    queryClient.fetchQuery({
      queryKey: ["emailAttachment", id, index],
      queryFn: () => callApi("emailMessages.attachment", { id, index }),
      staleTime: Number.POSITIVE_INFINITY,
    }),
};

/** The data only becomes stale through `markStale`, neither with time nor when another screen is opened. */
const mailStaleTime = (query: object): number => (isStale(query) ? ALWAYS_STALE : Number.POSITIVE_INFINITY);

/** The mailboxes that the user has connected. */
export const useEmailAccounts = () =>
  useQuery({ queryKey: ["emailAccounts"], queryFn: emailHttpSource.listAccounts });

interface MessagesQuery {
  folder: EmailFolder;
  search: string;
  /** If set, `folder` is ignored. */
  pseudoFolder?: EmailPseudoFolder;
}

/**
 * The messages of a folder, or those that match the search, newest first, loaded page by page. If new mail arrives
 * in between, a message may appear on two pages.
 */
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
    staleTime: mailStaleTime,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });

/** All messages of the thread that a message belongs to, oldest first. */
export const useEmailThread = (messageId: string | undefined) =>
  useQuery({
    queryKey: ["emailThread", messageId],
    queryFn: () => emailHttpSource.getThread(messageId!),
    enabled: messageId !== undefined,
    staleTime: mailStaleTime,
    refetchOnWindowFocus: false,
  });

export const useEmailFolderCounts = (accountId: string | undefined) =>
  useQuery({
    queryKey: ["emailFolderCounts", accountId],
    queryFn: () => emailHttpSource.getFolderCounts(accountId!),
    enabled: accountId !== undefined,
    refetchInterval: COUNTS_INTERVAL_MS,
  });

export const useConnectEmailAccount = () =>
  useMutation({
    mutationFn: emailHttpSource.connectAccount,
    onSuccess: () => {
      // A mailbox that was connected again with a new password can be read again.
      refreshLists();
      return refreshByKey(["emailAccounts"]);
    },
  });

// Not awaited: the change is done, and reading the mailbox again takes long.
const refreshLists = () => void refreshByKey(["emailMessages"], ["emailFolderCounts"]);
const refreshMailbox = () => void refreshByKey(["emailMessages"], ["emailThread"], ["emailFolderCounts"]);

export const useSendEmail = () =>
  useMutation({ mutationFn: useSendForm("emailMessages.send"), onSuccess: refreshMailbox });
export const useUpdateEmailFlags = () =>
  useMutation({ mutationFn: emailHttpSource.updateFlags, onSuccess: refreshMailbox });
export const useArchiveEmail = () =>
  useMutation({ mutationFn: emailHttpSource.archive, onSuccess: refreshLists });
/** Moves the message to "Trash". */
export const useDeleteEmail = () =>
  useMutation({ mutationFn: emailHttpSource.remove, onSuccess: refreshLists });
export const usePermanentlyDeleteEmail = () =>
  useMutation({ mutationFn: emailHttpSource.permanentlyDelete, onSuccess: refreshLists });
export const useRestoreEmail = () =>
  useMutation({ mutationFn: emailHttpSource.restore, onSuccess: refreshLists });

/**
 * A mailbox handles one request after another, and requests that wait too long fail. So only a few are sent at the
 * same time.
 */
const MAX_CONCURRENT_MOVES = 3;

/** Moves or deletes each message even if others fail, and refreshes the lists once at the end. */
const useMoveEmails = (moveOne: (id: string) => Promise<unknown>) =>
  useMutation({
    mutationFn: async (ids: string[]) => {
      const failures: unknown[] = [];
      await forEachConcurrently(
        ids,
        (id) => moveOne(id).catch((error) => failures.push(error)),
        MAX_CONCURRENT_MOVES,
      );
      if (failures.length > 0) throw failures[0];
      return ids;
    },
    onSettled: refreshLists,
  });
export const useRestoreEmails = () => useMoveEmails(emailHttpSource.restore);
export const usePermanentlyDeleteEmails = () => useMoveEmails(emailHttpSource.permanentlyDelete);
