import { defineHandlers } from "@server/api/defineHandlers";
import { Refusal } from "@server/store/refusal";
import type { gstinOperations } from "@/contract/gstin";

export const gstin = defineHandlers<typeof gstinOperations>({
  "gstin.lookup": {
    right: "clients:view",
    run: async ({ firm, clock, externalServices }, { gstin }) => {
      const findRegistration = externalServices.getGstDatabase(firm.id);
      if (!findRegistration) {
        throw new Refusal("server_error", "This server isn't connected to the GST database.");
      }
      const registration = await findRegistration(gstin);
      if (!registration) throw new Refusal("not_found", `The GST database has no registration for ${gstin}.`);
      return {
        ...registration,
        gstin,
        // Shortened to the lengths that the client's fields allow.
        status: registration.status?.slice(0, 40),
        constitution: registration.constitution?.slice(0, 100),
        registrationDate: registration.registrationDate?.slice(0, 20),
        preference: registration.preference?.slice(0, 40),
        fetchedAt: clock.now(),
      };
    },
  },
});
