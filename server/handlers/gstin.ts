import { defineHandlers } from "@server/api/defineHandlers";
import { Refusal } from "@server/store/refusal";
import type { gstinOperations } from "@/contract/gstin";

export const gstin = defineHandlers<typeof gstinOperations>({
  "gstin.lookup": {
    right: "clients:view",
    run: async ({ firm, clock, externalServices }, { gstin }) => {
      const lookUp = externalServices.getGstDatabase(firm.id);
      if (!lookUp) {
        throw new Refusal("server_error", "This server isn't connected to the GST database.");
      }
      const found = await lookUp(gstin);
      if (!found) throw new Refusal("not_found", `The GST database knows no registration ${gstin}.`);
      return {
        ...found,
        gstin,
        // No longer than the fields of a client that take them.
        status: found.status?.slice(0, 40),
        constitution: found.constitution?.slice(0, 100),
        registrationDate: found.registrationDate?.slice(0, 20),
        preference: found.preference?.slice(0, 40),
        fetchedAt: clock.now(),
      };
    },
  },
});
