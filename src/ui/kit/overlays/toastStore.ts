import { create } from "zustand";

export interface Toast {
  id: string;
  title: string;
  body?: string;
  tone: "success" | "warning" | "danger" | "info";
  /** The toast stays until `dismiss` is called, for example when an upload has finished. */
  isPersistent?: boolean;
}

export const AUTO_DISMISS_MS = 4200;

interface ToastStore {
  /** The oldest toast is the first one. */
  toasts: Toast[];
  /** Returns the toast's id. */
  push: (toast: Omit<Toast, "id">) => string;
  dismiss: (id: string) => void;
}

export const useToastStore = create<ToastStore>()((set, get) => ({
  toasts: [],
  push: (toast) => {
    const id = crypto.randomUUID();
    set(({ toasts }) => ({ toasts: [...toasts, { ...toast, id }] }));
    if (!toast.isPersistent) setTimeout(() => get().dismiss(id), AUTO_DISMISS_MS);
    return id;
  },
  dismiss: (id) => set(({ toasts }) => ({ toasts: toasts.filter((toast) => toast.id !== id) })),
}));

/** Shows the error's message, or `fallback` if it has none. */
export function showErrorToast(title: string, error: unknown, fallback = "Unknown error."): void {
  const body = (error instanceof Error && error.message) || fallback;
  useToastStore.getState().push({ title, body, tone: "danger" });
}

/** For buttons whose action isn't implemented yet. */
export function showComingSoonToast(action: string): void {
  useToastStore.getState().push({ title: action, body: "This action is coming soon.", tone: "info" });
}
