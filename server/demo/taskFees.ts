import type { UnrestrictedFirm } from "@server/store/firm";
import type { TaskRecord } from "@server/store/tables/tasks";
import { oneTimeTaskFee } from "./oneTimeTasks";

/** Answers what a task brings in: one-time work has its own price, all else what its client has agreed. */
export function createFeeLookup(records: UnrestrictedFirm): (task: TaskRecord) => number {
  const services = records.detailsById("services", "fee");
  const agreed = new Map(
    records
      .list("clientServiceEnrollments")
      .map(({ clientId, serviceId, fee }) => [`${clientId} ${serviceId}`, fee]),
  );
  return ({ clientId, serviceId = "", name }) =>
    oneTimeTaskFee(name) ?? agreed.get(`${clientId} ${serviceId}`) ?? services.get(serviceId)?.fee ?? 0;
}
