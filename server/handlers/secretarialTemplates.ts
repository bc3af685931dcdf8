import { defineHandlers, deleteHandler } from "@server/api/defineHandlers";
import type { secretarialTemplateOperations } from "@/contract/secretarialTemplates";

export const secretarialTemplates = defineHandlers<typeof secretarialTemplateOperations>({
  "secretarial.templates.list": {
    right: "secretarial:view",
    run: ({ firm }) => ({ items: firm.list("secretarialTemplates") }),
  },
  "secretarial.templates.create": {
    right: "secretarial:create",
    run: ({ firm }, template) => firm.add("secretarialTemplates", template),
  },
  "secretarial.templates.update": {
    right: "secretarial:edit",
    run: ({ firm }, { id, ...changes }) => firm.edit("secretarialTemplates", id, changes),
  },
  "secretarial.templates.delete": deleteHandler("secretarial:delete", "secretarialTemplates"),
});
