import { expect, test } from "vitest";
import { changesIn, fieldsFor, filledIn, valuesOf } from "./fieldsFor";

const contact = fieldsFor<"clientContacts.create" | "clientContacts.update">()({
  firstName: "",
  din: "",
  email: null,
  isPrimary: false,
});
const stored = {
  id: "1",
  firstName: "Meera",
  din: "08412267",
  email: "meera@pillai.example",
  isPrimary: true,
};

test("a name that the operation doesn't know is no field, nor is one that would be emptied wrongly", () => {
  // @ts-expect-error
  fieldsFor<"clientContacts.update">()({ givenName: "" });
  // @ts-expect-error
  fieldsFor<"clientContacts.update">()({ email: "" });
  // @ts-expect-error
  fieldsFor<"clientContacts.update">()({ din: null });
});

test("an update holds what the user changed, each field emptied as it wants to be", () => {
  const before = valuesOf(contact, stored);
  expect(changesIn(contact, before, before)).toEqual({});
  expect(changesIn(contact, before, { ...before, firstName: "Meera ", din: " ", email: "" })).toEqual({
    din: "",
    email: null,
  });
});

test("a new record holds what was filled in", () => {
  const typed = { ...valuesOf(contact), firstName: " Meera " };
  expect(filledIn(contact, typed)).toEqual({ firstName: "Meera", isPrimary: false });
});

test("a value that is only shown where the record has none is no change, and makes a new record", () => {
  const client = fieldsFor<"clients.create" | "clients.update">()({ city: "", country: "India" });
  const shown = valuesOf(client, { city: "Pune" });
  expect(shown.country).toBe("India");
  expect(changesIn(client, shown, { ...shown, city: "Nashik" })).toEqual({ city: "Nashik" });
  expect(filledIn(client, valuesOf(client))).toEqual({ country: "India" });
});

test("lists travel whole, without what is empty in their lines", () => {
  const line = { description: "Audit", quantity: 1, price: 0, hsnSac: "" };
  const invoice = fieldsFor<"invoices.update">()({ note: "", lineItems: [line] });
  const before = valuesOf(invoice, { lineItems: [line] });
  expect(changesIn(invoice, before, { ...before, lineItems: [{ ...line }] })).toEqual({});
  expect(changesIn(invoice, before, { ...before, lineItems: [line, line] }).lineItems).toEqual(
    Array(2).fill({ description: "Audit", quantity: 1, price: 0 }),
  );
});

test("a password keeps its blanks", () => {
  const login = fieldsFor<"clientPasswords.create">()({ username: "", password: "" });
  expect(filledIn(login, { username: " asha ", password: " " })).toEqual({ username: "asha", password: " " });
});
