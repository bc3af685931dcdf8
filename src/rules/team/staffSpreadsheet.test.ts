import { expect, test } from "vitest";
import { mapRow } from "./staffSpreadsheet";

const shifts = [
  { id: "s1", name: "Night", startTime: "22:00", endTime: "06:00", graceMinutes: 0, isDefault: false },
];
const row = { "First Name": "Asha", "Email ID": "asha@rao.example" };
const map = (cells: object) => mapRow({ ...row, ...cells }, 3, shifts);

test.each<[object, object | string]>([
  [
    { "Last Name": " Rao ", "Mobile Number": 9845011111 },
    { displayName: "Asha Rao", mobile: "9845011111" },
  ],
  [{ Shift: "night " }, { shift: "s1" }],
  [{ Shift: "Day" }, { shift: "Day" }],
  [{ "First Name": " " }, "Missing First Name."],
  [{ "Email ID": undefined }, "Missing Email ID."],
  [{ "Email ID": "asha@rao" }, "Invalid Email ID."],
  ...["-", "not yet", "12345"].map((mobile): [object, object] => [
    { "Mobile Number": mobile },
    { mobile: undefined },
  ]),
  [
    { "Mobile Number": "98450 11111, 98450 22222" },
    'Unreadable Mobile Number "98450 11111, 98450 22222" — use one complete number.',
  ],
])("a row with %o is imported, or refused with a reason", (cells, expected) => {
  const mapped = map(cells);
  if (typeof expected === "string") expect(mapped).toEqual({ rowNumber: 3, error: expected });
  else expect(mapped).toMatchObject({ rowNumber: 3, input: expected });
});
