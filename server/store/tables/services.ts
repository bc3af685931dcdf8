import {
  type ClientServiceEnrollment,
  clientServiceEnrollmentSchema,
} from "@/contract/clientServiceEnrollments";
import { serviceCategorySchema } from "@/contract/serviceCategories";
import { type ScheduleOverride, type Service, serviceSchema } from "@/contract/services";
import { storedAs, table } from "./table";

export interface ServiceRecord extends Service {
  /** Periods with dates that differ from the service's usual ones, including those of past years. */
  schedule?: ScheduleOverride[];
}

/** A service that a client uses or has used. It contains only values that differ from those of the service. */
export interface EnrollmentRecord extends Omit<ClientServiceEnrollment, "serviceName" | "category"> {
  id: string;
  clientId: string;
}

export const serviceTables = {
  services: table(storedAs<ServiceRecord>(serviceSchema), {
    portal: "all",
    noun: "service",
    name: "name",
    indexes: ["name", "category"],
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
    indexes: ["name"],
    unique: { name: "name" },
    order: "name",
    resource: "settings",
  }),
  clientServiceEnrollments: table(storedAs<EnrollmentRecord>(clientServiceEnrollmentSchema), {
    parents: { clientId: "clients", serviceId: "services" },
    portal: "own",
    noun: "service",
    order: "clientId",
    resource: "client-service-enrollments",
  }),
};
