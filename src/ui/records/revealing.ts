import { useState } from "react";
import { usePermissions } from "@/ui/data/authStore";
import { isSecondPress } from "@/ui/kit/doubleClicks";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { useSaving } from "./useSaving";

interface Holder {
  id: string;
  updatedAt: string;
  hasPassword: boolean;
}

/** Of a hook that asks for one stored password by its record's id. It shall not remember the answer. */
interface Reveal {
  mutateAsync: (id: string) => Promise<string | null>;
  reset: () => void;
}

export const HIDDEN_PASSWORD = "••••••••";

const FAILED = "Could not reveal password";
const tellNothingStored = () => useToastStore.getState().push({ title: "No password stored", tone: "info" });

/** A stored password where it is shown until it is hidden, changed or left. Each time the server is asked anew. */
export function useRevealed({ id, updatedAt, hasPassword }: Holder, { mutateAsync, reset }: Reveal) {
  const rights = usePermissions().perms.join();
  const [revealed, setRevealed] = useState<{
    password: string | null;
    updatedAt: string;
    rights: string;
  }>();
  // Somebody may have changed it since, or taken the right to read it from the user.
  if (revealed && (revealed.updatedAt !== updatedAt || revealed.rights !== rights)) setRevealed(undefined);
  const { save, isSaving } = useSaving(() => mutateAsync(id), {
    failed: FAILED,
    close: (password) => {
      reset();
      setRevealed({ password, updatedAt, rights });
    },
  });
  const password = revealed?.password ?? undefined;

  function toggle() {
    if (isSecondPress()) return;
    if (password !== undefined) setRevealed(undefined);
    else if (hasPassword) save();
    else tellNothingStored();
  }
  return { password, toggle, isRevealing: isSaving };
}

/** A stored password that is shown for as long as a toast lasts. */
export function useRevealInToast({ id, hasPassword }: Holder, name: string, { mutateAsync, reset }: Reveal) {
  const { save, isSaving } = useSaving(() => mutateAsync(id), {
    done: (password) => ({ title: `Password for ${name}`, body: password ?? "(empty)", tone: "info" }),
    failed: FAILED,
    close: reset,
  });
  return { show: () => (hasPassword ? save() : tellNothingStored()), isSaving };
}
