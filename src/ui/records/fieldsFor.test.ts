import { expect, test } from "vitest";
import { changedFields, fieldsFor, filledValues, initialValues } from "./fieldsFor";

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

test("fields need a name from the operation's input, and a default that the operation accepts", () => {
  // @ts-expect-error
  fieldsFor<"clientContacts.update">()({ givenName: "" });
  // @ts-expect-error
  fieldsFor<"clientContacts.update">()({ email: "" });
  // @ts-expect-error
  fieldsFor<"clientContacts.update">()({ din: null });
});

test("an update only has the changed fields, and clears each with its default value", () => {
  const before = initialValues(contact, stored);
  expect(changedFields(contact, before, before)).toEqual({});
  expect(changedFields(contact, before, { ...before, firstName: "Meera ", din: " ", email: "" })).toEqual({
    din: "",
    email: null,
  });
  // Typed, and deleted again.
  const empty = initialValues(contact);
  expect(changedFields(contact, empty, { ...empty, din: " ", email: " " })).toEqual({});
});

test("a new record only has the fields that were filled in", () => {
  const typed = { ...initialValues(contact), firstName: " Meera " };
  expect(filledValues(contact, typed)).toEqual({ firstName: "Meera", isPrimary: false });
});

test("a default value is saved with a new record, but isn't a change of a stored one", () => {
  const client = fieldsFor<"clients.create" | "clients.update">()({ city: "", country: "India" });
  const shown = initialValues(client, { city: "Pune" });
  expect(shown.country).toBe("India");
  expect(changedFields(client, shown, { ...shown, city: "Nashik" })).toEqual({ city: "Nashik" });
  expect(filledValues(client, initialValues(client))).toEqual({ country: "India" });
});

test("a changed list is sent as a whole, without empty values", () => {
  const line = { description: "Audit", quantity: 1, price: 0, hsnSac: "" };
  const invoice = fieldsFor<"invoices.update">()({ note: "", lineItems: [line] });
  const before = initialValues(invoice, { lineItems: [line] });
  expect(changedFields(invoice, before, { ...before, lineItems: [{ ...line }] })).toEqual({});
  expect(changedFields(invoice, before, { ...before, lineItems: [line, line] }).lineItems).toEqual(
    Array(2).fill({ description: "Audit", quantity: 1, price: 0 }),
  );
});

test("spaces in a password are kept", () => {
  const login = fieldsFor<"clientPasswords.create">()({ username: "", password: "" });
  expect(filledValues(login, { username: " asha ", password: " " })).toEqual({
    username: "asha",
    password: " ",
  });
});
