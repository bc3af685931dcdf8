import type { ComponentProps, ReactNode } from "react";
import { Button } from "@/ui/kit/Button";

interface CardFormProps extends Pick<ComponentProps<typeof Button>, "variant"> {
  onSave: () => void;
  isSaving: boolean;
  canSave?: boolean;
  saveLabel?: string;
  /** More buttons beside the save button. */
  actions?: ReactNode;
  children: ReactNode;
}

/** A form in a `SettingsCard`, with a save button below its fields. */
export const CardForm = ({
  onSave,
  isSaving,
  canSave = true,
  saveLabel = "Save Changes",
  variant = "primary",
  actions,
  children,
}: CardFormProps) => (
  <form
    noValidate
    onSubmit={(event) => {
      event.preventDefault();
      onSave();
    }}
  >
    {children}
    <footer className="flex flex-wrap items-center gap-2 border-faint border-t px-3.5 py-2.5">
      <Button variant={variant} type="submit" disabled={isSaving || !canSave}>
        {isSaving ? "Saving…" : saveLabel}
      </Button>
      {actions}
    </footer>
  </form>
);
