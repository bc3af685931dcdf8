import { CONVERTED_STAGE, LOST_STATUS } from "@/contract/constants/leads";
import type { Lead, LeadScore } from "@/contract/leads";

export const isConverted = ({ stage }: Pick<Lead, "stage">): boolean => stage === CONVERTED_STAGE;
export const isLost = ({ status }: Pick<Lead, "status">): boolean => status === LOST_STATUS;
export const isOpen = (lead: Pick<Lead, "stage" | "status">): boolean => !isConverted(lead) && !isLost(lead);

/** The average of the four scores, as a whole number. */
export const leadScoreOf = ({ sourceQuality, responseTime, businessSize, engagement }: LeadScore): number =>
  Math.round((sourceQuality + responseTime + businessSize + engagement) / 4);

/** The share of all leads that were converted, such as "33.33%". */
export function conversionRate(leads: readonly Lead[]): string {
  const share = leads.filter(isConverted).length / (leads.length || 1);
  return `${(Math.round(share * 10_000) / 100).toFixed(2)}%`;
}

/** The total deal value of all leads that aren't converted. Lost leads are included, because they may come back. */
export const unconvertedDealValue = (leads: readonly Lead[]): number =>
  leads.reduce((sum, lead) => sum + (isConverted(lead) ? 0 : (lead.dealValue ?? 0)), 0);
