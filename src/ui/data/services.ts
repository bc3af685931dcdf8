import { useQuery } from "@tanstack/react-query";
import type { RendererInput } from "@/contract/registry";
import type { Service } from "@/contract/services";
import { OPTIONS_NOT_LOADED, type SelectOption } from "@/ui/kit/fields/selectOptions";
import { compareNames } from "@/ui/kit/text";
import { callApi } from "./api/callApi";
import { succeedIfDeleted } from "./api/deletion";
import { fetchAllPages, fullListQuery } from "./api/fullListQuery";
import { sendId, useApiMutation } from "./api/useApiMutation";
import { useQueryById } from "./api/useQueryById";

export const servicesHttpSource = {
  listServices: async () =>
    (await fetchAllPages((pageInput) => callApi("services.list", pageInput))).sort((one, other) =>
      compareNames(one.name, other.name),
    ),
  getService: (id: string) => callApi("services.get", { id }),
  updateService: (input: RendererInput<"services.update">) => callApi("services.update", input),
  deleteService: (id: string) => succeedIfDeleted(id, callApi("services.delete", { id })),
  /** Returns the periods whose dates differ from the service's usual ones. */
  getSchedule: async (serviceId: string) => (await callApi("services.getSchedule", { serviceId })).overrides,
};

export const servicesQuery = fullListQuery(["services", "list"], async () => ({
  items: await servicesHttpSource.listServices(),
}));

/** All services of the firm's catalogue, sorted by name. */
export const useServices = () => useQuery(servicesQuery);

const toOptions = (services: Service[]): SelectOption[] =>
  services.map(({ id, name }) => ({ value: id, label: name }));
export const useServiceOptions = () =>
  useQuery({ ...servicesQuery, select: toOptions }).data ?? OPTIONS_NOT_LOADED;

export const useServiceDetail = (serviceId?: string) =>
  useQueryById(["services", "detail"], servicesHttpSource.getService, serviceId, servicesQuery);

export const useServiceSchedule = (serviceId?: string) =>
  useQueryById(["services", "schedule"], servicesHttpSource.getSchedule, serviceId);

export const useCreateService = () => useApiMutation("services.create");
export const useUpdateService = () => useApiMutation("services.update");
/** Changes only the periods in the input. */
export const useSaveServiceSchedule = () => useApiMutation("services.saveSchedule");
export const useDeleteService = () => useApiMutation("services.delete", sendId);
export const useImportServices = () =>
  useApiMutation("services.import", (send, rows: RendererInput<"services.import">["rows"]) => send({ rows }));
