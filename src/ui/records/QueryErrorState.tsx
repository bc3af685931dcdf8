import { TriangleAlert } from "lucide-react";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { describe, isForbidden } from "./describe";

interface QueryErrorStateProps {
  /** What couldn't be loaded, as in "Couldn't load contacts". */
  noun: string;
  error: unknown;
  onRetry?: () => void;
}

export const QueryErrorState = ({ noun, error, onRetry }: QueryErrorStateProps) => (
  <div role="alert" data-unknown className="flex flex-col items-center px-4 py-8 text-center short:py-3">
    <span className="mb-3 grid size-10.5 place-items-center rounded-full bg-danger-tint text-danger">
      <Icon icon={TriangleAlert} size={18} />
    </span>
    <p className="font-semibold text-primary">Couldn't load {noun}</p>
    <p className="max-w-105 text-faint">{describe(error)}</p>
    {onRetry && !isForbidden(error) && (
      <Button size="sm" className="mt-4" onClick={() => onRetry()}>
        Try again
      </Button>
    )}
  </div>
);
