import {
  type ClientServiceEnrollment,
  clientServiceEnrollmentSchema,
} from "@/contract/clientServiceEnrollments";
import { serviceCategorySchema } from "@/contract/serviceCategories";
import { type ScheduleOverride, type Service, serviceSchema } from "@/contract/services";
import { shownAs, table } from "./table";

export interface ServiceRecord extends Service {
  /** The periods with days of their own, those of past years included. */
  schedule?: ScheduleOverride[];
}

/** A service that a client takes, or once took. It holds only what the client has agreed otherwise than the service says. */
export interface EnrollmentRecord extends Omit<ClientServiceEnrollment, "serviceName" | "category"> {
  id: string;
  clientId: string;
}

export const serviceTables = {
  services: table(shownAs<ServiceRecord>(serviceSchema), {
    portal: "all",
    noun: "service",
    name: "name",
    find: ["name", "category"],
    unique: { name: "name" },
    search: ["name"],
    order: "name",
    resource: "services",
    shownIn: {
      table: "clientServiceEnrollments",
      fields: [
        ...(["name", "category", "frequency", "isRecurring", "dueTiming", "fee"] as const),
        ...(["startDay", "targetDueDay", "endDay"] as const),
      ],
    },
  }),
  serviceCategories: table(serviceCategorySchema, {
    noun: "service category",
    name: "name",
    find: ["name"],
    unique: { name: "name" },
    order: "name",
    resource: "settings",
  }),
  clientServiceEnrollments: table(shownAs<EnrollmentRecord>(clientServiceEnrollmentSchema), {
    of: { clientId: "clients", serviceId: "services" },
    portal: "own",
    noun: "service",
    order: "clientId",
    resource: "client-service-enrollments",
  }),
};
