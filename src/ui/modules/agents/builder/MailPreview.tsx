import type { ReactNode } from "react";
import { renderAgentPreview } from "./renderAgentPreview";

interface MailPreviewProps {
  subject: string;
  body: string;
  /** Shown above the subject. */
  caption?: ReactNode;
}

/** Shows a message with sample values in place of its variables. */
export const MailPreview = ({ subject, body, caption }: MailPreviewProps) => (
  <div className="wrap-anywhere rounded-card border border-faint px-4 py-3 text-primary">
    {caption}
    <p className="border-faint border-b pb-2.5 font-semibold">
      {renderAgentPreview(subject) || "(no subject)"}
    </p>
    <p className="mt-2.5 whitespace-pre-wrap">{renderAgentPreview(body) || "(no body)"}</p>
  </div>
);
