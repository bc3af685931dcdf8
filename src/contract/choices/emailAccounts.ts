/** Where Gmail's mailboxes are, which is what the staff connect. */
export const GMAIL = {
  imapHost: "imap.gmail.com",
  imapPort: 993,
  imapSecure: true,
  smtpHost: "smtp.gmail.com",
  smtpPort: 465,
  smtpSecure: true,
};
