import { expect, test } from "vitest";
import { renderSecretarialReportInputSchema } from "@/contract/secretarialReportPdf";
import { createRulesContext, runToCompletion } from "@/rules/secretarial/testing";
import { createReportPdfInput } from "./historyReport";

test("the server accepts a report with 501 certificates from one day, which are too many for one block and one text", () => {
  const bonus = (index: number) => ({ allotDate: "2025-01-01", certNo: `BONUS/2025/${index}`, qty: "1" });
  const report = runToCompletion(
    createReportPdfInput(
      createRulesContext({ allot: Array.from({ length: 501 }, (_, index) => bonus(index)) }),
    ),
  );
  renderSecretarialReportInputSchema.parse(report);
  const lines = report.blocks.flatMap((block) => (block.kind === "kv" ? block.rows : []));
  const issued = lines.slice(lines.findIndex(([label]) => label === "New certificates issued"));
  expect(issued.map(([label]) => label)).toEqual(["New certificates issued", ""]);
  expect(
    issued
      .map(([, text]) => text)
      .join("")
      .split(", "),
  ).toHaveLength(501);
});
