import {
  boolean,
  emptyOutputSchema,
  type Infer,
  idSchema,
  itemsSchema,
  madeOf,
  object,
  text,
  uuid,
} from "./fields";
import { get, post } from "./operation";
import { serviceCategoryNameSchema } from "./services";

export const serviceCategorySchema = object({
  id: uuid(),
  name: text(),
  /** Built-in categories can't be renamed or deleted. */
  isDefault: boolean(),
});
export type ServiceCategory = Infer<typeof serviceCategorySchema>;

export const createServiceCategoryInputSchema = object({ name: serviceCategoryNameSchema });
export const updateServiceCategoryInputSchema = object({
  id: uuid(),
  name: serviceCategoryNameSchema,
  madeOf: madeOf(),
});

export const serviceCategoryOperations = {
  "serviceCategories.list": get(
    "/v1/services/categories",
    emptyOutputSchema,
    itemsSchema(serviceCategorySchema),
  ),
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
