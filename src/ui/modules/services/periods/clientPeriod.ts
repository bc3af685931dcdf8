/** One period of a service that a client takes, as its cell in a matrix shows it. */
export interface ClientPeriod {
  serviceId: string;
  serviceName: string;
  periodKey: string;
  periodLabel: string;
  /** None under the columns of a cadence that isn't the service's. */
  startDate?: string;
  targetDate?: string | null;
  endDate?: string | null;
}

/** Whose period it is. */
export interface PeriodClient {
  clientId: string;
  clientName: string;
}
