import { boolean, emptyOutputSchema, idSchema, itemsOf, object, type Read, text, uuid } from "./fields";
import { get, post } from "./operation";
import { serviceCategoryNameSchema } from "./services";

export const serviceCategorySchema = object({
  id: uuid(),
  name: text(),
  /** Built in, neither renamed nor deleted. */
  isDefault: boolean(),
});
export type ServiceCategory = Read<typeof serviceCategorySchema>;

export const createServiceCategoryInputSchema = object({ name: serviceCategoryNameSchema });
export const updateServiceCategoryInputSchema = object({ id: uuid(), name: serviceCategoryNameSchema });

export const serviceCategoryOperations = {
  "serviceCategories.list": get("/v1/services/categories", emptyOutputSchema, itemsOf(serviceCategorySchema)),
  "serviceCategories.create": post(
    "/v1/services/categories",
    createServiceCategoryInputSchema,
    serviceCategorySchema,
  ),
  "serviceCategories.update": post(
    "/v1/services/categories/update",
    updateServiceCategoryInputSchema,
    serviceCategorySchema,
  ),
  "serviceCategories.delete": post("/v1/services/categories/delete", idSchema, idSchema),
};
