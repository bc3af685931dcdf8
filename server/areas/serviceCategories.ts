import { answers } from "@server/door/answers";
import { needOneOf } from "@server/door/rights";
import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import type { serviceCategoryOperations } from "@/contract/serviceCategories";

function needOwnCategory(firm: Firm, id: string, change: string) {
  const category = firm.need("serviceCategories", id);
  if (category.isDefault) throw new Refusal("conflict", `Default categories can't be ${change}.`);
  return category;
}

export const serviceCategories = answers<typeof serviceCategoryOperations>({
  "serviceCategories.list": {
    right: "member",
    run: ({ firm }) => ({ items: firm.list("serviceCategories") }),
  },
  "serviceCategories.create": {
    right: "member",
    run: (request, { name }) => {
      needOneOf(request, "services:create", "settings:manage");
      return request.firm.add("serviceCategories", { name, isDefault: false });
    },
  },
  "serviceCategories.update": {
    right: "settings:manage",
    run: ({ firm }, { id, name }) =>
      firm.together(() => {
        const { name: before } = needOwnCategory(firm, id, "renamed");
        const summary = `renamed the service category ${before} to ${name}`;
        const category = firm.edit("serviceCategories", id, { name }, { summary });
        // Services name their category, so they follow. It is one change, and stands in the log once.
        for (const service of firm.whole.list("services", { category: before })) {
          firm.whole.write("services", { ...service, category: name });
        }
        return category;
      }),
  },
  "serviceCategories.delete": {
    right: "settings:manage",
    run: ({ firm }, { id }) => {
      needOwnCategory(firm, id, "deleted");
      firm.remove("serviceCategories", id);
      return { id };
    },
  },
});
