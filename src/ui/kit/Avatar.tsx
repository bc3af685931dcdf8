import { cn } from "./cn";
import { HUES, type HueName, hueFor, TONE_CLASSES } from "./hues";

export type AvatarTone = "auto" | HueName | keyof typeof TONE_CLASSES;

interface AvatarProps {
  /** Shown unchanged, such as "MP". */
  initials: string;
  size?: number;
  shape?: "circle" | "square";
  tone?: AvatarTone;
  title?: string;
  className?: string;
}

function colourClasses(tone: AvatarTone, initials: string) {
  if (tone === "auto") return HUES[hueFor(initials)].soft;
  return tone in HUES ? HUES[tone as HueName].soft : TONE_CLASSES[tone as keyof typeof TONE_CLASSES];
}

export const Avatar = ({
  initials,
  size = 28,
  shape = "circle",
  tone = "auto",
  title,
  className,
}: AvatarProps) => (
  <span
    title={title}
    className={cn(
      "grid shrink-0 place-items-center font-mono font-semibold leading-none",
      shape === "circle" ? "rounded-full" : "rounded-control",
      colourClasses(tone, initials),
      className,
    )}
    style={{ width: size, height: size, fontSize: Math.max(9, size * 0.36) }}
  >
    {initials}
  </span>
);
