import { ChevronDown, ChevronUp, FileText, Trash2 } from "lucide-react";
import { useId, useState } from "react";
import type { AgentMessageTemplate } from "@/contract/agentMessageTemplates";
import type { AgentModule } from "@/contract/constants/agents";
import { useAgentMessageTemplates, useDeleteAgentMessageTemplate } from "@/ui/data/agents";
import { Button } from "@/ui/kit/Button";
import { SearchField } from "@/ui/kit/fields/SearchField";
import { Icon } from "@/ui/kit/Icon";
import { IconButton } from "@/ui/kit/IconButton";
import { QueryState } from "@/ui/records/QueryState";
import { useSaving } from "@/ui/records/useSaving";

interface TemplatesPanelProps {
  module: AgentModule;
  isExpanded: boolean;
  onToggle: () => void;
  onUse: (template: AgentMessageTemplate) => void;
}

/** The firm's message templates for the agents of a module. */
export function TemplatesPanel({ module, isExpanded, onToggle, onUse }: TemplatesPanelProps) {
  const query = useAgentMessageTemplates(module);
  const [search, setSearch] = useState("");
  const searchText = search.trim().toLowerCase();
  const templates = query.data ?? [];
  const foundTemplates = templates.filter(({ name }) => name.toLowerCase().includes(searchText));
  const removal = useSaving(useDeleteAgentMessageTemplate().mutateAsync, {
    errorTitle: "Could not delete template",
  });

  const contentId = useId();
  return (
    <section className="min-w-0 rounded-card border border-faint">
      <button
        type="button"
        aria-expanded={isExpanded}
        aria-controls={contentId}
        onClick={onToggle}
        className="flex h-10 w-full items-center gap-2 rounded-card px-3 font-semibold text-primary"
      >
        <Icon icon={FileText} color="faint" />
        Use a Template
        {query.data && <span className="font-normal text-subtle">({templates.length} available)</span>}
        <Icon icon={isExpanded ? ChevronUp : ChevronDown} color="faint" className="ml-auto" />
      </button>
      {isExpanded && (
        <div id={contentId} className="px-3 pb-1">
          <div className="flex">
            <SearchField value={search} onChange={setSearch} placeholder="Search templates..." width={620} />
          </div>
          <QueryState query={query} noun="templates">
            {foundTemplates.length === 0 && (
              <p className="py-4 text-center text-faint">
                {templates.length === 0 ? "No templates saved yet." : "No templates match your search."}
              </p>
            )}
            <ul className="mt-1 max-h-40 overflow-y-auto">
              {foundTemplates.map((template) => (
                <li
                  key={template.id}
                  className="flex h-12 items-center gap-2.5 border-faintest not-first:border-t"
                >
                  <Icon icon={FileText} color="faint" />
                  <div className="min-w-0 flex-1">
                    <p id={template.id} className="truncate font-semibold text-primary">
                      {template.name}
                    </p>
                    <p className="truncate text-small text-subtle">{template.subject || template.body}</p>
                  </div>
                  <Button size="sm" aria-describedby={template.id} onClick={() => onUse(template)}>
                    Use
                  </Button>
                  <IconButton
                    icon={Trash2}
                    title={`Delete ${template.name}`}
                    disabled={removal.isSaving}
                    onClick={() => removal.save(template.id)}
                  />
                </li>
              ))}
            </ul>
          </QueryState>
        </div>
      )}
    </section>
  );
}
