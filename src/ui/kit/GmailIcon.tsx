export const GmailIcon = ({ className }: { className?: string }) => (
  <svg aria-hidden="true" viewBox="0 0 48 36" className={className}>
    <path fill="#4285f4" d="M0 9v23.7C0 34.5 1.5 36 3.3 36h7.6V17.2z" />
    <path fill="#34a853" d="M48 9v23.7c0 1.8-1.5 3.3-3.3 3.3h-7.6V17.2z" />
    <path fill="#ea4335" d="M10.9 3.3 24 13.1l13.1-9.8v13.9L24 27 10.9 17.2z" />
    <path fill="#c5221f" d="M0 5v4l10.9 8.2V3.3L7.9 1C4.6-1.4 0 .9 0 5z" />
    <path fill="#fbbc04" d="M48 5v4l-10.9 8.2V3.3l3-2.3C43.4-1.4 48 .9 48 5z" />
  </svg>
);
