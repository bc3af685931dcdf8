/** Shows no minus sign for -0, which is the amount of -5 pieces at ₹0, or for -0.001, which is rounded to 0. */
const createFormat = (options?: Intl.NumberFormatOptions) =>
  new Intl.NumberFormat("en-IN", { signDisplay: "negative", ...options });

const TWO_DECIMALS = { minimumFractionDigits: 2, maximumFractionDigits: 2 };

// Created only once: creating a formatter takes far longer than using it, and tables show thousands of amounts.
const FORMS = {
  /** "₹1,23,456.5", with decimals only if there are any. */
  short: createFormat(),
  /** "₹1,23,457" */
  whole: createFormat({ maximumFractionDigits: 0 }),
  /** "₹12.3456", with all decimals, for prices that are multiplied by a quantity. */
  typed: createFormat({ maximumFractionDigits: 20 }),
  /** "₹1,23,456.50" */
  exact: createFormat(TWO_DECIMALS),
  /** "₹123456.50" */
  ungrouped: createFormat({ ...TWO_DECIMALS, useGrouping: false }),
};

export type AmountForm = keyof typeof FORMS;

type NumberValue = number | null | undefined;

const isNumber = (value: NumberValue): value is number => Number.isFinite(value);

/** "5,112", or "—" without a value or for Infinity. */
export const formatNumber = (value: NumberValue, form: AmountForm = "short"): string =>
  isNumber(value) ? FORMS[form].format(value) : "—";

/** "₹2,50,000", or "—" without a value. A negative amount is shown as "₹-150". */
export const formatAmount = (rupees: NumberValue, form: AmountForm = "short"): string =>
  isNumber(rupees) ? `₹${formatNumber(rupees, form)}` : "—";
