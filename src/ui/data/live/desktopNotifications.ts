import { useEffect } from "react";
import type { NotificationRequest, NotificationTarget } from "@/bridge/channels";
import type { ChatMessage } from "@/contract/chat";
import type { DesktopNotification } from "@/contract/liveEvents";
import { useAuthStore } from "@/ui/data/authStore";
import { cachedConversation } from "@/ui/data/chatCache";
import { leaveFor } from "@/ui/kit/overlays/leaving";
import { openModule, useShellStore } from "@/ui/navigation/shellStore";
import { useNotificationStore } from "./notificationStore";

/** The message in one line. */
export function messagePreview({ serviceRequest, body, attachment, task, tasks }: ChatMessage): string {
  const note = body?.trim();
  if (serviceRequest) return `Service request: ${serviceRequest.serviceName}${note ? ` — ${note}` : ""}`;
  if (body && note) return body;
  if (attachment?.kind === "voice") return "🎤 Voice message";
  if (attachment?.kind === "image") return "📷 Photo";
  if (attachment) return `📎 ${attachment.originalName}`;
  if (task) return `Shared a task: ${task.name}`;
  if (tasks?.length) return `${tasks.length} tasks for today`;
  return "New message";
}

/** The host shows it only while the user is looking elsewhere. */
function show(request: NotificationRequest): void {
  if (useNotificationStore.getState().enabled) window.api.notifications.show(request);
}

export function notifyChatMessage(message: ChatMessage): void {
  const { conversationId, senderDisplayName } = message;
  const conversation = cachedConversation(conversationId);
  const isInGroup = conversation !== undefined && conversation.kind !== "direct";
  show({
    title: isInGroup ? `${senderDisplayName} in ${conversation.title}` : senderDisplayName,
    body: messagePreview(message),
    target: { kind: "chat", conversationId },
  });
}

export const showServerNotification = ({ title, body, target }: DesktopNotification): void =>
  show({ title, body, target });

function open(target: NotificationTarget | null): void {
  // It may have outlived the session that it came in.
  if (!useAuthStore.getState().isAuthenticated) return;
  switch (target?.kind) {
    case "chat":
      useNotificationStore.getState().requestConversation(target.conversationId);
      openModule("chat");
      break;
    case "task":
      useShellStore.getState().openView({ kind: "taskDetail", taskId: target.taskId }, target.title);
      break;
    case "actionCenter":
    case "home":
      openModule(target.kind);
  }
}

/** Opens what a clicked notification tells of. */
export const useNotificationClicks = (): void =>
  useEffect(() => window.api.notifications.onClicked((target) => leaveFor(() => open(target))), []);
