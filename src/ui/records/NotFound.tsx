import { DetailHeader } from "@/ui/kit/DetailHeader";
import { capitalized } from "@/ui/kit/words";
import { useBack } from "@/ui/navigation/useBack";
import { describe } from "./describe";

interface NotFoundProps {
  /** What the screen would show: "client". */
  noun: string;
  /** Why, where somebody was asked for it. */
  error?: unknown;
}

/** Stands in place of a record that was deleted or that the user may not see. */
export function NotFound({ noun, error }: NotFoundProps) {
  const { goBack, label } = useBack();
  return (
    <DetailHeader
      title={`${capitalized(noun)} not found.`}
      subtitle={error ? describe(error) : `It was deleted, or isn't among those that you may see.`}
      onBack={goBack}
      backLabel={label}
    />
  );
}
