import type { UnrestrictedFirm } from "@server/store/firm";
import type { TaskRecord } from "@server/store/tables/tasks";
import { oneTimeTaskFee } from "./oneTimeTasks";

/**
 * Returns a function that finds the fee of a task. One-time tasks have their own fees. Other tasks have the fee that
 * was agreed with the client, or else that of the service.
 */
export function createFeeLookup(records: UnrestrictedFirm): (task: TaskRecord) => number {
  const serviceFees = records.detailsById("services", "fee");
  const agreedFees = new Map(
    records
      .list("clientServiceEnrollments")
      .map(({ clientId, serviceId, fee }) => [`${clientId} ${serviceId}`, fee]),
  );
  return ({ clientId, serviceId = "", name }) =>
    oneTimeTaskFee(name) ??
    agreedFees.get(`${clientId} ${serviceId}`) ??
    serviceFees.get(serviceId)?.fee ??
    0;
}
