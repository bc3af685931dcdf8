import { expect, test } from "vitest";
import { createExportTable, toStatusByDay } from "./statusByDay";

test("the exported table has a code for each day, and the number of days on which the staff member was present", () => {
  const days = ["2024-02-26", "2024-02-27", "2024-02-28", "2024-02-29", "2024-03-01", "2024-03-02"];
  const statusByDay = toStatusByDay([
    { date: "2024-02-26", status: "late" },
    { date: "2024-02-27", status: "present" },
    { date: "2024-02-28", status: "half_day" },
    { date: "2024-02-29", status: "on_leave" },
    { date: "2024-03-01", status: "holiday" },
  ]);
  expect(createExportTable([{ name: "Bina Shah", statusByDay }], days)).toEqual([
    ["Name", "Total", "26 Mon", "27 Tue", "28 Wed", "29 Thu", "01 Fri", "02 Sat"],
    ["Bina Shah", "2/6", "P", "P", "½", "A", "HLY", "-"],
  ]);
});
