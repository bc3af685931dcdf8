import { ArchiveRestore, Bookmark, FileText, Inbox, OctagonAlert, Send, Star, Trash2 } from "lucide-react";
import {
  EMAIL_FOLDERS,
  EMAIL_PSEUDO_FOLDERS,
  type EmailFolder,
  type EmailPseudoFolder,
} from "@/contract/constants/emailMessages";

export type SidebarFolder = EmailFolder | EmailPseudoFolder;

export const SIDEBAR_FOLDERS: readonly SidebarFolder[] = [...EMAIL_FOLDERS, ...EMAIL_PSEUDO_FOLDERS];

/** `counts` says which messages are counted beside the folder's name. */
export const FOLDER_META = {
  INBOX: { label: "Inbox", icon: Inbox, counts: "unread" },
  Sent: { label: "Sent", icon: Send, counts: "total" },
  Drafts: { label: "Drafts", icon: FileText, counts: "total" },
  Spam: { label: "Spam", icon: OctagonAlert, counts: "unread" },
  "All Mail": { label: "All Mail", icon: ArchiveRestore, counts: "total" },
  Trash: { label: "Trash", icon: Trash2, counts: "total" },
  Starred: { label: "Starred", icon: Star, counts: "total" },
  Important: { label: "Important", icon: Bookmark, counts: "total" },
} as const;

const isPseudoFolder = (folder: SidebarFolder): folder is EmailPseudoFolder =>
  EMAIL_PSEUDO_FOLDERS.some((pseudoFolder) => pseudoFolder === folder);

/** The fields that select the folder in a request. "Starred" and "Important" are parts of "All Mail". */
export const toFolderQuery = (folder: SidebarFolder) =>
  isPseudoFolder(folder) ? { folder: "All Mail" as const, pseudoFolder: folder } : { folder };
