import { useState } from "react";
import { usePermissions } from "@/ui/data/authStore";
import { isRepeatedClick } from "@/ui/kit/doubleClicks";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { useSaving } from "./useSaving";

interface PasswordRecord {
  id: string;
  updatedAt: string;
  hasPassword: boolean;
}

/**
 * A mutation that returns a stored password by its record's id. `reset` removes the password from the mutation's
 * state.
 */
interface RevealMutation {
  mutateAsync: (id: string) => Promise<string | null>;
  reset: () => void;
}

export const HIDDEN_PASSWORD = "••••••••";

const ERROR_TITLE = "Could not reveal password";
const showNoPasswordToast = () =>
  useToastStore.getState().push({ title: "No password stored", tone: "info" });

/** Shows a stored password until it is hidden or changed, or the page is closed. It is never cached. */
export function useRevealedPassword(
  { id, updatedAt, hasPassword }: PasswordRecord,
  { mutateAsync, reset }: RevealMutation,
) {
  const rights = usePermissions().perms.join();
  const [revealed, setRevealed] = useState<{
    password: string | null;
    updatedAt: string;
    rights: string;
  }>();
  // Hides the password if it was changed, or if the user's permissions were.
  if (revealed && (revealed.updatedAt !== updatedAt || revealed.rights !== rights)) setRevealed(undefined);
  const { save, isSaving } = useSaving(() => mutateAsync(id), {
    errorTitle: ERROR_TITLE,
    close: (password) => {
      reset();
      setRevealed({ password, updatedAt, rights });
    },
  });
  const password = revealed?.password ?? undefined;

  function toggle() {
    if (isRepeatedClick()) return;
    if (password !== undefined) setRevealed(undefined);
    else if (hasPassword) save();
    else showNoPasswordToast();
  }
  return { password, toggle, isRevealing: isSaving };
}

export function useRevealPasswordInToast(
  { id, hasPassword }: PasswordRecord,
  name: string,
  { mutateAsync, reset }: RevealMutation,
) {
  const { save, isSaving } = useSaving(() => mutateAsync(id), {
    successMessage: (password) => ({
      title: `Password for ${name}`,
      body: password ?? "(empty)",
      tone: "info",
    }),
    errorTitle: ERROR_TITLE,
    close: reset,
  });
  return { show: () => (hasPassword ? save() : showNoPasswordToast()), isSaving };
}
