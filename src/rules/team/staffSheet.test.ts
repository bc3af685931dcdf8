import { expect, test } from "vitest";
import { mapRow } from "./staffSheet";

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
  [
    { "Email ID": "", Email: "a@b.example", "Mobile Number": "12345" },
    { email: "a@b.example", mobile: undefined },
  ],
  [{ Shift: "night " }, { shift: "s1" }],
  [{ Shift: "Day" }, { shift: "Day" }],
  [{ "First Name": " " }, "Missing First Name."],
  [{ "Email ID": undefined }, "Missing Email ID."],
  [{ "Email ID": "asha@rao" }, "Invalid Email ID."],
  ...["5/6/2024", "05.06.2024", "5-6/2024", "2024-06-05", 45448, 45448.9].map((date): [object, object] => [
    { "Joining Date": date },
    { joiningDate: "2024-06-05" },
  ]),
  [{ "Joining Date": " " }, { joiningDate: undefined }],
  ...["06/15/2024", "2023-02-29", "5 June 2024", 0, 2958466, true].map((date): [object, string] => [
    { "Joining Date": date },
    `Invalid Joining Date "${date}" — use yyyy-mm-dd or dd/mm/yyyy.`,
  ]),
])("%o", (cells, expected) => {
  const mapped = map(cells);
  if (typeof expected === "string") expect(mapped).toEqual({ rowNumber: 3, error: expected });
  else expect(mapped).toMatchObject({ rowNumber: 3, input: expected });
});
