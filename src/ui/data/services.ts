import { useQuery } from "@tanstack/react-query";
import type { PageInput } from "@/contract/registry";
import type { ScheduleOverride, Service } from "@/contract/services";
import { NO_OPTIONS, type SelectOption } from "@/ui/kit/fields/selectOptions";
import { compareNames } from "@/ui/kit/words";
import { callApi } from "./engine/callApi";
import { useById } from "./engine/useById";
import { useChange } from "./engine/useChange";
import { everyPage, wholeList } from "./engine/wholeList";

export const servicesHttpSource = {
  listServices: async () =>
    (await everyPage((place) => callApi("services.list", place))).sort((one, other) =>
      compareNames(one.name, other.name),
    ),
  getService: (id: string) => callApi("services.get", { id }),
  createService: (input: PageInput<"services.create">) => callApi("services.create", input),
  updateService: (input: PageInput<"services.update">) => callApi("services.update", input),
  deleteService: (id: string) => callApi("services.delete", { id }),
  importServices: (rows: PageInput<"services.import">["rows"]) => callApi("services.import", { rows }),
  /** The periods with days of their own. */
  getSchedule: async (serviceId: string) => (await callApi("services.getSchedule", { serviceId })).overrides,
  /** Changes these periods and leaves all others as they are. */
  saveSchedule: async (serviceId: string, overrides: ScheduleOverride[]) =>
    (await callApi("services.saveSchedule", { serviceId, overrides })).overrides,
};

export const servicesQuery = wholeList(["services", "list"], servicesHttpSource.listServices);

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

export const useDeleteService = () => useChange(servicesHttpSource.deleteService, "services");
export const useImportServices = () => useChange(servicesHttpSource.importServices, "services");
