import type { GstinDetails } from "@/contract/gstin";

/** A registration as the provider that was asked describes it. */
export type GstRegistration = Omit<GstinDetails, "gstin" | "fetchedAt">;

/** Looks a GSTIN up, and finds nothing when nobody is registered under it. */
export type GstDatabase = (gstin: string) => Promise<GstRegistration | undefined>;
