import { create } from "zustand";

export interface Toast {
  id: string;
  title: string;
  body?: string;
  tone: "success" | "warning" | "danger" | "info";
}

export const AUTO_DISMISS_MS = 4200;

interface ToastStore {
  /** In the order pushed. */
  toasts: Toast[];
  push: (toast: Omit<Toast, "id">) => void;
  dismiss: (id: string) => void;
}

export const useToastStore = create<ToastStore>()((set, get) => ({
  toasts: [],
  push: (toast) => {
    const id = crypto.randomUUID();
    set(({ toasts }) => ({ toasts: [...toasts, { ...toast, id }] }));
    setTimeout(() => get().dismiss(id), AUTO_DISMISS_MS);
  },
  dismiss: (id) => set(({ toasts }) => ({ toasts: toasts.filter((toast) => toast.id !== id) })),
}));

/** Tells what didn't work, and why. */
export const tellFailure = (title: string, error: unknown, fallback = "Unknown error."): void =>
  useToastStore.getState().push({
    title,
    body: (error instanceof Error && error.message) || fallback,
    tone: "danger",
  });

/** Answers a control whose action doesn't exist yet. */
export const tellComingSoon = (action: string): void =>
  useToastStore.getState().push({ title: action, body: "This action is coming soon.", tone: "info" });
