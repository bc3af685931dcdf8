import { useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import type { Service } from "@/contract/services";
import { NO_OPTIONS, type SelectOption } from "@/ui/kit/fields/selectOptions";
import { compareNames } from "@/ui/kit/words";
import { callApi } from "./engine/callApi";
import { untilDeleted } from "./engine/deletion";
import { useById } from "./engine/useById";
import { byId, useChange } from "./engine/useChange";
import { everyPage, wholeList } from "./engine/wholeList";

export const servicesHttpSource = {
  listServices: async () =>
    (await everyPage((place) => callApi("services.list", place))).sort((one, other) =>
      compareNames(one.name, other.name),
    ),
  getService: (id: string) => callApi("services.get", { id }),
  updateService: (input: PageInput<"services.update">) => callApi("services.update", input),
  deleteService: (id: string) => untilDeleted(id, callApi("services.delete", { id })),
  /** The periods with days of their own. */
  getSchedule: async (serviceId: string) => (await callApi("services.getSchedule", { serviceId })).overrides,
};

export const servicesQuery = wholeList(["services", "list"], async () => ({
  items: await servicesHttpSource.listServices(),
}));

/** Every service of the firm's catalogue, by name. */
export const useServices = () => useQuery(servicesQuery);

const asOptions = (services: Service[]): SelectOption[] =>
  services.map(({ id, name }) => ({ value: id, label: name }));
/** To choose one of them. */
export const useServiceOptions = () => useQuery({ ...servicesQuery, select: asOptions }).data ?? NO_OPTIONS;

export const useServiceDetail = (serviceId?: string) =>
  useById(["services", "detail"], servicesHttpSource.getService, serviceId, servicesQuery);

export const useServiceSchedule = (serviceId?: string) =>
  useById(["services", "schedule"], servicesHttpSource.getSchedule, serviceId);

export const useCreateService = () => useChange("services.create");
export const useUpdateService = () => useChange("services.update");
/** Changes the periods that it is given, and leaves all others as they are. */
export const useSaveServiceSchedule = () => useChange("services.saveSchedule");
export const useDeleteService = () => useChange("services.delete", byId);
export const useImportServices = () =>
  useChange("services.import", (send, rows: PageInput<"services.import">["rows"]) => send({ rows }));
