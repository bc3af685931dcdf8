import { expect, test } from "vitest";
import { ADD_NEW_VALUE, matchingOptions } from "./selectOptions";

const options = [
  { value: ADD_NEW_VALUE, label: "+ Add new service" },
  { value: "1", label: "GST Registration" },
  { value: "2", label: "Registration" },
  { value: "3", label: "GSTR-1 Return" },
];

test.each([
  ["gst reg", ["1"]],
  ["  Reg   GST ", ["1"]],
  ["gst", ["1", "3"]],
  ["   ", ["1", "2", "3"]],
  ["audit", []],
])('the search %j finds %j and "Add new"', (query, found) => {
  expect(matchingOptions(options, query).map(({ value }) => value)).toEqual([ADD_NEW_VALUE, ...found]);
});
