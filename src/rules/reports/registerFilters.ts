import type { Dsc } from "@/contract/dsc";
import type { License } from "@/contract/licenses";

type DscLocation = Pick<Dsc, "location">;
const mentions = ({ location = "" }: DscLocation, word: string) => location.toLowerCase().includes(word);

/** Entries that expire soon are still active. */
export const EXPIRY_FILTERS = {
  active: ({ status }: Pick<License, "status">) => status !== "Expired",
  expired: ({ status }: Pick<License, "status">) => status === "Expired",
};

/** Users enter the location of a DSC token as text. A location such as "Client's office" matches both filters. */
export const DSC_LOCATION_FILTERS = {
  office: (dsc: DscLocation) => mentions(dsc, "office"),
  client: (dsc: DscLocation) =>
    mentions(dsc, "client") || (Boolean(dsc.location) && !mentions(dsc, "office")),
};
