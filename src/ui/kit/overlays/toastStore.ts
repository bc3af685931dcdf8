import { create } from "zustand";

export interface Toast {
  id: string;
  title: string;
  body?: string;
  tone: "success" | "warning" | "danger" | "info";
  /** It stays until what it tells of is over. */
  isLasting?: boolean;
}

export const AUTO_DISMISS_MS = 4200;

interface ToastStore {
  /** In the order pushed. */
  toasts: Toast[];
  /** Answers its id. */
  push: (toast: Omit<Toast, "id">) => string;
  dismiss: (id: string) => void;
}

export const useToastStore = create<ToastStore>()((set, get) => ({
  toasts: [],
  push: (toast) => {
    const id = crypto.randomUUID();
    set(({ toasts }) => ({ toasts: [...toasts, { ...toast, id }] }));
    if (!toast.isLasting) setTimeout(() => get().dismiss(id), AUTO_DISMISS_MS);
    return id;
  },
  dismiss: (id) => set(({ toasts }) => ({ toasts: toasts.filter((toast) => toast.id !== id) })),
}));

/** Tells what didn't work, and why. */
export function tellFailure(title: string, error: unknown, fallback = "Unknown error."): void {
  const body = (error instanceof Error && error.message) || fallback;
  useToastStore.getState().push({ title, body, tone: "danger" });
}

/** Answers a control whose action doesn't exist yet. */
export function tellComingSoon(action: string): void {
  useToastStore.getState().push({ title: action, body: "This action is coming soon.", tone: "info" });
}
