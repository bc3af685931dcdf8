/** Gmail's mail servers. Staff members can only connect Gmail mailboxes. */
export const GMAIL = {
  imapHost: "imap.gmail.com",
  imapPort: 993,
  imapSecure: true,
  smtpHost: "smtp.gmail.com",
  smtpPort: 465,
  smtpSecure: true,
};
