import type { MailFields } from "@server/mail/encodeMail";

interface Sender {
  name: string;
  business: string;
  /** The previous month, such as "December". */
  month: string;
}

type SampleMail = Pick<MailFields, "subject" | "text"> & {
  /** The name of an attached PDF. */
  file?: string;
};

export const CLIENT_MAILS: ((sender: Sender) => SampleMail)[] = [
  ({ name, month }) => ({
    subject: `Sales register for ${month}`,
    text: `Dear Ravi,\n\nplease find the sales register for ${month}. Two invoices to Kerala are new this month; their place of supply needs a look.\n\nRegards\n${name}`,
    file: `Sales register ${month}.pdf`,
  }),
  ({ name, month }) => ({
    subject: `Bank statement, ${month}`,
    text: `Hello,\n\nthe bank has sent the statement at last. The interest of the 28th isn't on it yet.\n\n${name}`,
    file: `Bank statement ${month}.pdf`,
  }),
  ({ name, business }) => ({
    subject: "Notice from the GST department",
    text: `Dear Ravi,\n\na notice came to ${business} this morning about the input credit of last year. We have fifteen days to answer. Can we speak today?\n\n${name}`,
    file: "Notice.pdf",
  }),
  ({ name }) => ({
    subject: "When is the advance tax due?",
    text: `Hello Ravi,\n\nhow much do we have to pay this quarter, and until when? I would like to set the money aside.\n\nThank you\n${name}`,
  }),
  ({ name }) => ({
    subject: "My digital signature ends soon",
    text: `Dear Ravi,\n\nthe token says that my signature ends next month. Could you have it renewed before the returns are due?\n\nRegards\n${name}`,
  }),
  ({ name, month }) => ({
    subject: `Salaries of ${month}`,
    text: `Hello,\n\none colleague left on the 20th, and two are new. The list is attached.\n\n${name}`,
    file: `Salaries ${month}.pdf`,
  }),
  ({ name }) => ({
    subject: "Your invoice",
    text: `Dear Ravi,\n\nwe have paid your invoice this morning. Please send the receipt to me and not to the office.\n\n${name}`,
  }),
  ({ name, business }) => ({
    subject: "Loan: the bank asks for projections",
    text: `Dear Ravi,\n\nfor the new machine the bank wants the balance sheets of ${business} for three years and a projection for the next two. Could you prepare them by Friday?\n\nRegards\n${name}`,
  }),
  ({ name }) => ({
    subject: "E-way bill was refused",
    text: `Hello,\n\nthe portal refuses our e-way bill: it says that the vehicle number is wrong, but it is the right one. The lorry is waiting.\n\n${name}`,
  }),
  ({ name, month }) => ({
    subject: `Purchases of ${month}, with a question`,
    text: `Hello Ravi,\n\nhere are the purchases. One supplier hasn't filed his return. Do we lose the credit?\n\n${name}`,
    file: `Purchases ${month}.pdf`,
  }),
  ({ name }) => ({
    subject: "Meeting next week",
    text: `Dear Ravi,\n\ncould we move our meeting to Thursday at eleven? I have to be at the factory on Wednesday.\n\nBest regards\n${name}`,
  }),
];

const LOGO =
  "iVBORw0KGgoAAAANSUhEUgAAADAAAAAwCAIAAADYYG7QAAAA70lEQVR42s3XCwqDMBBF0bueLqhr725sQSilxnzm9xIUTTIDB9E44bi0x/MlPDhabTuQ0HQLUpl6IIlpAKo38Tm3MnFe9jHxvdvExG9nBxN/fbmJ65DWRHNUaOJuQmWiMycx0Z+uNzGMKDYxE1RpYjKuzMR8aI2JpegCE6sJ2SYMOakmbGl5JsyZSSY8jzfDhPMdDDfh/1BjTYSsZoEmopb8KBOB/8UQE7HFg99EeIXlNJFRhnpMJNXqZhN5GxqbidRdn8FE9tZ41ZQOWjVVgJZMRaB5Ux1o0lQKmjFVg4YmAahv0oA6JhnozqQENU1vtNJL3MquHuMAAAAASUVORK5CYII=";

/** Mails that arrive when the server starts. */
export const NEWEST_MAILS: Pick<MailFields, "from" | "subject" | "text" | "html">[] = [
  {
    from: { name: "தமிழ்செல்வி முருகன்", address: "tamilselvi@muruganmills.example" },
    subject: "ஆண்டு கணக்குகள்",
    text: "வணக்கம் ரவி,\n\nஆண்டு கணக்குகள் தயாராக உள்ளன. எப்போது வந்து பார்க்க முடியும்?\n\nநன்றி\nதமிழ்செல்வி",
  },
  {
    from: { name: "Institute of Accountants, Bengaluru", address: "seminars@accountants.example" },
    subject: "Seminar: what changes in April",
    text: "What changes in April. Saturday, 10 to 1, in the large hall. Tea is served from half past nine.",
    html: `<table width="100%" cellpadding="16" bgcolor="#eef2f9"><tr><td><img src="data:image/png;base64,${LOGO}" alt="" width="48"><h2>What changes in April</h2><p>Saturday, 10 to 1, in the large hall. Tea is served from half past nine.</p><p><a href="https://accountants.example/seminars">Keep a seat for me</a></p></td></tr></table>`,
  },
];

export const SPAM_MAILS: SampleMail[] = [
  { subject: "You have won a car", text: "Answer today with the number of your account." },
  { subject: "Loans without papers", text: "In ten minutes, for everybody." },
];

export const DELETED_MAILS: SampleMail[] = [
  { subject: "Lunch on Friday?", text: "The canteen has biryani." },
  { subject: "Printer on the second floor", text: "It works again." },
  { subject: "Out of office", text: "I am back on Monday." },
];
