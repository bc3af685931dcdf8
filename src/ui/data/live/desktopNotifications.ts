import { useEffect } from "react";
import type { NotificationRequest, NotificationTarget } from "@/bridge/channels";
import type { ChatMessage } from "@/contract/chat";
import type { DesktopNotification } from "@/contract/liveEvents";
import { useAuthStore } from "@/ui/data/authStore";
import { getCachedConversation } from "@/ui/data/chatCache";
import { confirmLeave } from "@/ui/kit/overlays/confirmLeave";
import { openModule, useShellStore } from "@/ui/navigation/shellStore";
import { useNotificationStore } from "./notificationStore";

/** Describes a message in one line. */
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

/** The main process only shows the notification while the user isn't looking at the app. */
function showNotification(request: NotificationRequest): void {
  if (useNotificationStore.getState().enabled) window.api.notifications.show(request);
}

export function notifyChatMessage(message: ChatMessage): void {
  const { conversationId, senderDisplayName } = message;
  const conversation = getCachedConversation(conversationId);
  const isInGroup = conversation !== undefined && conversation.kind !== "direct";
  showNotification({
    title: isInGroup ? `${senderDisplayName} in ${conversation.title}` : senderDisplayName,
    body: messagePreview(message),
    target: { kind: "chat", conversationId },
  });
}

export const showServerNotification = ({ title, body, target }: DesktopNotification): void =>
  showNotification({ title, body, target });

function openTarget(target: NotificationTarget | null): void {
  // The session in which the notification was shown may have ended.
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

/** Opens the screen that a clicked notification is about. */
export const useNotificationClicks = (): void =>
  useEffect(() => window.api.notifications.onClicked((target) => confirmLeave(() => openTarget(target))), []);
