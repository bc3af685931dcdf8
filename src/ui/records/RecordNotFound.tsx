import { DetailHeader } from "@/ui/kit/DetailHeader";
import { capitalize } from "@/ui/kit/text";
import { useBack } from "@/ui/navigation/useBack";
import { describe } from "./describe";

interface RecordNotFoundProps {
  /** What can't be found, such as "client". */
  noun: string;
  /** The server's error, which gives the reason. */
  error?: unknown;
}

/** Shown instead of a record that was deleted or that the user may not see. */
export function RecordNotFound({ noun, error }: RecordNotFoundProps) {
  const { goBack, label } = useBack();
  return (
    <DetailHeader
      title={`${capitalize(noun)} not found.`}
      subtitle={error ? describe(error) : "It was deleted, or isn't visible to you."}
      onBack={goBack}
      backLabel={label}
    />
  );
}
