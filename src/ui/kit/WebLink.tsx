/** Only these addresses can be opened. */
export const isWebAddress = (text = ""): boolean => /^https?:\/\//i.test(text);

/** Shows an address that a user has typed. If it's a web address, a click opens it in the default browser. */
export const WebLink = ({ address }: { address: string }) =>
  isWebAddress(address) ? (
    <a
      href={address}
      target="_blank"
      rel="noreferrer"
      className="truncate font-semibold text-brand hover:underline"
    >
      {address}
    </a>
  ) : (
    <span className="truncate">{address}</span>
  );
