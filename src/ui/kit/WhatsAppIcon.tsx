export const WhatsAppIcon = ({ className }: { className?: string }) => (
  <svg aria-hidden="true" viewBox="0 0 24 24" className={className}>
    <path fill="#25d366" d="M12 .8A11.2 11.2 0 0 0 2.4 17.7L.8 23.2l5.7-1.5A11.2 11.2 0 1 0 12 .8z" />
    <path
      fill="#fff"
      d="M8.3 6.2c.4 0 .7.1.9.6l.9 2.1c.1.3 0 .6-.2.9l-.8 1c.9 1.7 2.2 2.9 4 3.7l1-1.2c.2-.3.5-.3.8-.2l2.2 1c.3.2.5.4.4.8-.2 1.7-1.5 2.7-3 2.7-4.2-.3-8.6-4.6-8.8-8.7 0-1.3 1-2.7 2.6-2.7z"
    />
  </svg>
);
