import { defineHandlers } from "@server/api/defineHandlers";
import { checkAnyRight } from "@server/api/rights";
import { checkEditConflict } from "@server/store/editConflicts";
import type { Firm } from "@server/store/firm";
import { Refusal } from "@server/store/refusal";
import {
  type serviceCategoryOperations,
  updateServiceCategoryInputSchema,
} from "@/contract/serviceCategories";

function getCustomCategoryOrThrow(firm: Firm, id: string, deniedAction: string) {
  const category = firm.getOrThrow("serviceCategories", id);
  if (category.isDefault) throw new Refusal("conflict", `Default categories can't be ${deniedAction}.`);
  return category;
}

export const serviceCategories = defineHandlers<typeof serviceCategoryOperations>({
  "serviceCategories.list": {
    right: "anyStaff",
    run: ({ firm }) => ({ items: firm.list("serviceCategories") }),
  },
  "serviceCategories.create": {
    right: "anyStaff",
    run: (request, { name }) => {
      checkAnyRight(request, "services:create", "settings:manage");
      return request.firm.add("serviceCategories", { name, isDefault: false });
    },
  },
  "serviceCategories.update": {
    right: "settings:manage",
    run: ({ firm }, { id, name, madeOf }) =>
      firm.runInTransaction(() => {
        const { name: oldName } = getCustomCategoryOrThrow(firm, id, "renamed");
        checkEditConflict(updateServiceCategoryInputSchema, madeOf, { name: oldName }, { name });
        const summary = `renamed the service category ${oldName} to ${name}`;
        const category = firm.edit("serviceCategories", id, { name }, { summary });
        // Services refer to their category by its name. They are written directly, so that the log has only the entry
        // above.
        for (const service of firm.unrestricted.list("services", { category: oldName })) {
          firm.unrestricted.write("services", { ...service, category: name });
        }
        return category;
      }),
  },
  "serviceCategories.delete": {
    right: "settings:manage",
    run: ({ firm }, { id }) => {
      getCustomCategoryOrThrow(firm, id, "deleted");
      firm.remove("serviceCategories", id);
      return { id };
    },
  },
});
