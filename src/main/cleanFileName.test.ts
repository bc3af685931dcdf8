import { expect, test } from "vitest";
import { cleanFileName } from "./cleanFileName";

test.each([
  ["INV/2026-27/0007.pdf", "INV_2026-27_0007.pdf"],
  ['..\\..\\a:b*c?"d"<e>|f\n.csv', ".._.._a_b_c__d__e__f_.csv"],
  ["शर्मा & Co. (₹).xlsx", "शर्मा & Co. (₹).xlsx"],
  ["letter\u202efdp.exe", "letterfdp.exe"],
  [`${"Shares ".repeat(50)}.docx`, `${"Shares ".repeat(20)}Share.docx`],
  [`${"निर्णय".repeat(50)}.pdf`, `${"निर्णय".repeat(10)}निर्ण.pdf`],
  ["", "file"],
  [" .. ", "file"],
])("%j is saved as %j", (name, clean) => expect(cleanFileName(name)).toBe(clean));
