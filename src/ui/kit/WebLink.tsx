/** Others open nothing. */
export const isWebAddress = (text = ""): boolean => /^https?:\/\//i.test(text);

/** An address that somebody typed. What leads to a web page opens in the system's browser. */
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
