import { defineHandlers } from "@server/api/defineHandlers";
import { drawSecretarialPdf } from "@server/business/secretarialPdf";
import type { secretarialReportPdfOperations } from "@/contract/secretarialReportPdf";

export const secretarialReportPdf = defineHandlers<typeof secretarialReportPdfOperations>({
  "secretarial.reportPdf": {
    right: "secretarial:export",
    run: async ({ firm }, report) => ({
      base64Data: (await drawSecretarialPdf(firm.id, report)).toString("base64"),
    }),
  },
});
