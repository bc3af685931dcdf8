/** One period of a client's service. */
export interface ClientPeriod {
  serviceId: string;
  serviceName: string;
  periodKey: string;
  periodLabel: string;
  /** Undefined if the period is for another frequency than the service's. */
  startDate?: string;
  targetDate?: string | null;
  endDate?: string | null;
}

export interface PeriodClient {
  clientId: string;
  clientName: string;
}
