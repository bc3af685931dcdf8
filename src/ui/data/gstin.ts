import { callApi } from "./api/callApi";

export const gstinHttpSource = {
  /** Returns what the GST database has stored for a GSTIN. */
  lookup: (gstin: string) => callApi("gstin.lookup", { gstin }),
};
