import type { ChatAttachment } from "@/contract/chat";
import type { TenantApprovalStatus } from "@/contract/choices/auth";
import type { ChatConversationKind, ChatMessageKind } from "@/contract/choices/chat";
import type { ClientAssigneeRole } from "@/contract/choices/clientAssignees";
import type { OverrideEffect, RoleGrantScope } from "@/contract/choices/roles";
import type { StaffStatus } from "@/contract/choices/team";
import type { Notice } from "@/contract/notices";
import type { RoleGrant } from "@/contract/roles";
import type { PushChange } from "@/contract/sync";
import type { EmployeeProfile } from "@/contract/team";

/** A firm that signed up. */
export interface FirmRecord {
  id: string;
  name: string;
  /** The member of its staff who registered it. */
  ownerId: string;
  registeredAt: string;
  status: TenantApprovalStatus;
  rejectionReason: string | null;
}

/** Somebody who signs in: a member of a firm's staff. */
export interface Staff {
  id: string;
  firmId: string;
  /** Trimmed and in small letters. */
  email: string;
  /** A plus, the country code, the number. */
  mobile: string | null;
  displayName: string;
  roleId: string;
  isOwner: boolean;
  status: StaffStatus;
  createdAt: string;
  /** An owner who only signed the firm up has none. */
  employee: EmployeeRecord | null;
}

export interface EmployeeRecord {
  employeeCode: string | null;
  designation: string | null;
  department: string | null;
  reportingTo: string | null;
  shift: string | null;
  joiningDate: string | null;
  profile: EmployeeProfile;
}

export interface RoleRecord {
  id: string;
  name: string;
  description: string | null;
  isSystem: boolean;
  grants: RoleGrant[];
}

/** What one member may do more, or less, than the role says. */
export interface PermissionOverrideRecord {
  id: string;
  userId: string;
  module: string;
  action: string;
  effect: OverrideEffect;
  scope: RoleGrantScope;
}

export interface SettingRecord {
  id: string;
  key: string;
  /** Null for the firm's own setting, which all its members share. */
  userId: string | null;
  value: unknown;
}

/** A member of the staff who works for a client. */
export interface ClientAssignment {
  id: string;
  clientId: string;
  userId: string;
  role: ClientAssigneeRole;
}

/** Somebody who reviews the firms that sign up and belongs to none. */
export interface Administrator {
  id: string;
  email: string;
}

/** A one-time code on its way. */
export interface SignInCode {
  id: string;
  purpose: "signIn" | "register" | "stepUp";
  /** Where it went: an e-mail address or a mobile number. */
  identifier: string;
  codeHash: string;
  deviceId: string;
  sentAt: string;
  until: string;
  wrongTries: number;
  used: boolean;
}

/** One sign-in on one device, until it is signed out or ends by itself. */
export interface Session {
  id: string;
  userId: string;
  /** Null for a platform administrator. */
  firmId: string | null;
  deviceId: string;
  startedAt: string;
  /** Whether it ends 30 days after its last use, or on the same day. */
  trusted: boolean;
  until: string;
  /** Until when it may reveal secrets, after a confirmation by code. */
  steppedUpUntil?: string;
}

/** An access or a refresh token. Its id is its hash. */
export interface Token {
  id: string;
  sessionId: string;
  kind: "access" | "refresh";
  until: string;
}

/** A secret that belongs to some record. */
export interface SecretRecord {
  id: string;
  ownerType: string;
  ownerId: string;
  label: string;
  sealed: string;
}

/** A change that one of a member's devices made to what the devices keep alike. */
export interface SyncChange {
  id: string;
  userId: string;
  /** The member's changes are numbered from 1 on. */
  number: number;
  /** The device's own name for the change. */
  changeId: string;
  deviceId: string;
  entityType: string;
  entityId: string;
  op: PushChange["op"];
  /** The entity's changes are numbered as well. */
  version: number;
  data: PushChange["data"];
  occurredAt: string;
}

/** The number of a member's last change. Its id is the member's. */
export interface SyncFeed {
  id: string;
  lastNumber: number;
}

export interface NoticeRecord extends Omit<Notice, "postedBy"> {
  posterId: string;
}

export interface ConversationRecord {
  id: string;
  kind: ChatConversationKind;
  memberIds: string[];
  /** How far each member has come. */
  progress: Record<string, Progress>;
  /** Its messages are numbered from 1 on, deleted ones included. */
  messageCount: number;
  /** When the last message was posted, or the conversation opened. */
  activeAt: string;
}

/** The last message, by number, that a member's window got, and that the member read. */
export interface Progress {
  delivered: number;
  read: number;
  archived: boolean;
}

export interface MessageRecord {
  id: string;
  conversationId: string;
  number: number;
  senderId: string;
  kind: ChatMessageKind;
  body: string | null;
  attachment: ChatAttachment | null;
  /** The attachment's id once more, to find the message by. */
  attachmentId: string | null;
  replyToMessageId: string | null;
  createdAt: string;
  deletedAt: string | null;
}
