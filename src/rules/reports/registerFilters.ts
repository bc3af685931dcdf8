import type { Dsc } from "@/contract/dsc";
import type { License } from "@/contract/licenses";

type Place = Pick<Dsc, "location">;
const names = ({ location = "" }: Place, word: string) => location.toLowerCase().includes(word);

/** What ends soon is still good. */
export const EXPIRY_FILTERS = {
  active: ({ status }: Pick<License, "status">) => status !== "Expired",
  expired: ({ status }: Pick<License, "status">) => status === "Expired",
};

/** Where a token is, as far as the words in which somebody wrote it down tell: a client's office may be both. */
export const DSC_LOCATION_FILTERS = {
  office: (dsc: Place) => names(dsc, "office"),
  client: (dsc: Place) => names(dsc, "client") || (Boolean(dsc.location) && !names(dsc, "office")),
};
