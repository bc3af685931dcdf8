import { callApi } from "./engine/callApi";

export const gstinHttpSource = {
  /** What the GST database says about a registration. */
  lookup: (gstin: string) => callApi("gstin.lookup", { gstin }),
};
