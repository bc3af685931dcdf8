import { expect, test } from "vitest";
import { renderSecretarialReportInputSchema } from "@/contract/secretarialReportPdf";
import { createRulesContext, runToCompletion } from "@/rules/secretarial/testing";
import { toPdfInput } from "./historyReport";

test("the server prints a report of a day on which more got certificates than one block and one text hold", () => {
  const bonus = (index: number) => ({ allotDate: "2025-01-01", certNo: `BONUS/2025/${index}`, qty: "1" });
  const report = runToCompletion(
    toPdfInput(createRulesContext({ allot: Array.from({ length: 501 }, (_, index) => bonus(index)) })),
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
