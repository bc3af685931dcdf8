/** Background and text colours. They aren't part of the theme, because they only distinguish senders. */
const AVATAR_TONES = [
  ["#FCE7D6", "#B5651D"],
  ["#D9F2E3", "#1C8354"],
  ["#D6EAF8", "#1B6FA8"],
  ["#E6E0F8", "#6B4FBB"],
  ["#FDE2E4", "#C0455B"],
  ["#D9F0EC", "#1F8A79"],
];

/** Calculates the colours from the name, so that a sender always has the same ones. */
function avatarToneFor(name: string) {
  let hash = 0;
  for (let i = 0; i < name.length; i++) hash = (Math.imul(hash, 31) + name.charCodeAt(i)) | 0;
  return AVATAR_TONES[Math.abs(hash) % AVATAR_TONES.length];
}

const initialOf = (name: string): string => [...name.trim()][0]?.toUpperCase() ?? "?";

interface SenderAvatarProps {
  name: string;
  /** The diameter in pixels. */
  size?: number;
}

export function SenderAvatar({ name, size = 28 }: SenderAvatarProps) {
  const [background, color] = avatarToneFor(name);
  return (
    <span
      aria-hidden
      data-face
      className="grid shrink-0 place-items-center rounded-full font-semibold leading-none"
      style={{ width: size, height: size, fontSize: size * 0.42, background, color }}
    >
      {initialOf(name)}
    </span>
  );
}
