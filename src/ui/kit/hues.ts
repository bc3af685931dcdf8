export type HueName = "blue" | "purple" | "orange" | "pink" | "teal" | "amber" | "green" | "red";

/** The classes of each hue. Hues only distinguish things, they have no meaning. */
export const HUES: Record<HueName, Record<"soft" | "solid" | "text" | "border" | "tint", string>> = {
  blue: {
    soft: "bg-blue-tint text-blue-text",
    solid: "bg-blue",
    text: "text-blue-text",
    border: "border-blue-tint",
    tint: "bg-blue-tint",
  },
  purple: {
    soft: "bg-purple-tint text-purple-text",
    solid: "bg-purple",
    text: "text-purple-text",
    border: "border-purple-tint",
    tint: "bg-purple-tint",
  },
  orange: {
    soft: "bg-orange-tint text-orange-text",
    solid: "bg-orange",
    text: "text-orange-text",
    border: "border-orange-tint",
    tint: "bg-orange-tint",
  },
  pink: {
    soft: "bg-pink-tint text-pink-text",
    solid: "bg-pink",
    text: "text-pink-text",
    border: "border-pink-tint",
    tint: "bg-pink-tint",
  },
  teal: {
    soft: "bg-teal-tint text-teal-text",
    solid: "bg-teal",
    text: "text-teal-text",
    border: "border-teal-tint",
    tint: "bg-teal-tint",
  },
  amber: {
    soft: "bg-amber-tint text-amber-text",
    solid: "bg-amber",
    text: "text-amber-text",
    border: "border-amber-tint",
    tint: "bg-amber-tint",
  },
  green: {
    soft: "bg-green-tint text-green-text",
    solid: "bg-green",
    text: "text-green-text",
    border: "border-green-tint",
    tint: "bg-green-tint",
  },
  red: {
    soft: "bg-red-tint text-red-text",
    solid: "bg-red",
    text: "text-red-text",
    border: "border-red-tint",
    tint: "bg-red-tint",
  },
};

const HUE_NAMES = Object.keys(HUES) as HueName[];

/** For the item at `index`, use `HUE_CYCLE[index % HUE_CYCLE.length]`. Neighbouring hues are easy to distinguish. */
export const HUE_CYCLE: readonly HueName[] = [
  "blue",
  "orange",
  "purple",
  "green",
  "pink",
  "teal",
  "red",
  "amber",
];

/** Always returns the same hue for the same text. */
export function hueFor(text: string): HueName {
  let hash = 2166136261;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 16777619);
  // For short texts, the lowest bits alone are hardly different.
  return HUE_NAMES[(hash ^ (hash >>> 15)) & 7];
}

/** Tones show a state, such as an error. */
export type Tone = "brand" | "success" | "warning" | "danger" | "info" | "neutral";

/** The hue of an icon for each tone. */
export const TONE_HUE: Record<Tone, HueName> = {
  brand: "blue",
  success: "green",
  warning: "orange",
  danger: "red",
  info: "blue",
  neutral: "purple",
};

/** The background and text colour of each tone. */
export const TONE_CLASSES = {
  brand: "bg-brand-tint text-brand",
  success: "bg-success-tint text-success",
  warning: "bg-warning-tint text-warning",
  danger: "bg-danger-tint text-danger",
  neutral: "bg-header text-subtle",
};

/** The background and text colour of a hue, or of the hue that stands for a tone. */
export const toneClasses = (name: Tone | HueName) =>
  HUES[name in TONE_HUE ? TONE_HUE[name as Tone] : (name as HueName)].soft;
