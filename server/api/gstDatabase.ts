import type { GstinDetails } from "@/contract/gstin";

/** A GST registration as the provider of the database describes it. */
export type GstRegistration = Omit<GstinDetails, "gstin" | "fetchedAt">;

/** Looks up a GSTIN, such as "27AAPFU0939F1ZV". Returns undefined if it isn't registered. */
export type GstDatabase = (gstin: string) => Promise<GstRegistration | undefined>;
