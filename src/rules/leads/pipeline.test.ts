import { expect, test } from "vitest";
import type { Lead } from "@/contract/leads";
import { conversionRate, leadScoreOf, unconvertedDealValue } from "./pipeline";

test.each([
  { parts: [50, 50, 50, 51], total: 50 },
  { parts: [50, 50, 51, 51], total: 51 },
  { parts: [100, 100, 100, 100], total: 100 },
])("the score of $parts is $total", ({ parts, total }) => {
  const [sourceQuality, responseTime, businessSize, engagement] = parts;
  expect(leadScoreOf({ sourceQuality, responseTime, businessSize, engagement })).toBe(total);
});

const leads = (converted: number, all: number) =>
  Array.from({ length: all }, (_, index) => ({
    stage: index < converted ? "Converted" : "Negotiation",
    status: "Lost",
    dealValue: 1000,
  })) as Lead[];

test.each([
  { converted: 0, all: 0, rate: "0.00%", value: 0 },
  { converted: 1, all: 3, rate: "33.33%", value: 2000 },
  { converted: 2, all: 3, rate: "66.67%", value: 1000 },
  { converted: 1, all: 32, rate: "3.13%", value: 31_000 },
])("with $converted of $all leads converted, the rate is $rate and the others' value $value", (each) => {
  const all = leads(each.converted, each.all);
  expect([conversionRate(all), unconvertedDealValue(all)]).toEqual([each.rate, each.value]);
});
