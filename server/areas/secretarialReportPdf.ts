import { secretarialPdf } from "@server/business/secretarialPdf";
import { answers } from "@server/door/answers";
import type { secretarialReportPdfOperations } from "@/contract/secretarialReportPdf";

export const secretarialReportPdf = answers<typeof secretarialReportPdfOperations>({
  "secretarial.reportPdf": {
    right: "secretarial:export",
    run: async ({ firm }, report) => ({
      base64Data: (await secretarialPdf(firm.id, report)).toString("base64"),
    }),
  },
});
