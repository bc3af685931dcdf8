const TWO_DECIMALS = { minimumFractionDigits: 2, maximumFractionDigits: 2 };

// Made once: making a formatter takes far longer than using it, and tables print thousands of amounts.
const FORMS = {
  /** "₹1,23,456.5", with the paise that there are. */
  short: new Intl.NumberFormat("en-IN"),
  /** "₹1,23,457" */
  whole: new Intl.NumberFormat("en-IN", { maximumFractionDigits: 0, signDisplay: "negative" }),
  /** "₹12.3456", with all decimals that were typed: for what is multiplied. */
  typed: new Intl.NumberFormat("en-IN", { maximumFractionDigits: 20 }),
  /** "₹1,23,456.50" */
  exact: new Intl.NumberFormat("en-IN", TWO_DECIMALS),
  /** "₹123456.50" */
  ungrouped: new Intl.NumberFormat("en-IN", { ...TWO_DECIMALS, useGrouping: false }),
};

export type AmountForm = keyof typeof FORMS;

type NumberValue = number | null | undefined;

const isNumber = (value: NumberValue): value is number => Number.isFinite(value);

/** "5,112", or "—" without a value, or with one beyond all numbers. */
export const formatNumber = (value: NumberValue, form: AmountForm = "short"): string =>
  isNumber(value) ? FORMS[form].format(value) : "—";

/** "₹2,50,000", or "—" without a value. A debt reads "₹-150". */
export const formatAmount = (rupees: NumberValue, form: AmountForm = "short"): string =>
  isNumber(rupees) ? `₹${formatNumber(rupees, form)}` : "—";
