import { ClipboardList } from "lucide-react";
import { useState } from "react";
import type { ChatMessage } from "@/contract/chat";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { CreateTaskDialog } from "./CreateTaskDialog";

interface ServiceRequestCardProps {
  message: ChatMessage;
  serviceName: string;
}

/** A service that a client has requested, with a button to create its task. */
export function ServiceRequestCard({ message, serviceName }: ServiceRequestCardProps) {
  const [isCreating, setIsCreating] = useState(false);
  return (
    <article className="flex w-full items-center gap-3 rounded-card rounded-tl-[4px] border border-subtle bg-card py-2.5 pr-3 pl-3.5">
      <div className="min-w-0 flex-1">
        <p className="font-semibold text-micro text-subtle uppercase tracking-[0.06em]">Service request</p>
        <h3 className="wrap-anywhere font-bold text-heading text-primary">{serviceName}</h3>
      </div>
      {message.task ? (
        <p className="text-small text-subtle">Task created — see below.</p>
      ) : (
        <Button variant="primary" onClick={() => setIsCreating(true)}>
          <Icon icon={ClipboardList} size={15} />
          Create task
        </Button>
      )}
      {isCreating && (
        <CreateTaskDialog message={message} serviceName={serviceName} onClose={() => setIsCreating(false)} />
      )}
    </article>
  );
}
