import { expect, test } from "vitest";
import { parseTaxPercent } from "./taxRate";

test.each([
  ["GST 18%", 18],
  ["18,00%", 18],
  ["18.00", 18],
  ["GST @ 18", 18],
  ["igst@5", 5],
  ["GST 2.5 (no credit)", 2.5],
  ["0.18", 18],
  ["0.07", 7],
  ["0.25%", 0.25],
  ["GST 0%", 0],
  ["1", 1],
  ["Exempt from GST", undefined],
  ["18 percent", undefined],
  ["Section 80", undefined],
  ["998231", undefined],
])("%s is a rate of %s percent", (label, percent) => expect(parseTaxPercent(label)).toBe(percent));
