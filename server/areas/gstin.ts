import { answers } from "@server/door/answers";
import { Refusal } from "@server/store/refusal";
import type { gstinOperations } from "@/contract/gstin";

export const gstin = answers<typeof gstinOperations>({
  "gstin.lookup": {
    right: "clients:view",
    run: async ({ firm, clock, outside }, { gstin }) => {
      const lookUp = outside.gstDatabaseOf(firm.id);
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
