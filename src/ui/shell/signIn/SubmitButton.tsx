import { LoaderCircle } from "lucide-react";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";

interface SubmitButtonProps {
  canSubmit: boolean;
  isRunning: boolean;
  onClick: () => void;
  children: string;
}

/** The main button of a sign-in or registration step. */
export const SubmitButton = ({ canSubmit, isRunning, onClick, children }: SubmitButtonProps) => (
  <Button
    variant="primary"
    size="lg"
    className="mt-5 w-full"
    disabled={!canSubmit || isRunning}
    onClick={onClick}
  >
    {isRunning && <Icon icon={LoaderCircle} className="animate-spin" />}
    {children}
  </Button>
);
