import { useState } from "react";
import { cn } from "@/ui/kit/cn";
import { EMOJI_CATEGORIES } from "./emojis";
import { PickerPopover } from "./PickerPopover";

interface EmojiPickerPopoverProps {
  onSelect: (emoji: string) => void;
  onClose: () => void;
}

/** Stays open after a click, so that the user can add several emojis. */
export function EmojiPickerPopover({ onSelect, onClose }: EmojiPickerPopoverProps) {
  const [openCategory, setOpenCategory] = useState(EMOJI_CATEGORIES[0]);
  return (
    <PickerPopover label="Emojis" onClose={onClose}>
      <div className="flex gap-1">
        {EMOJI_CATEGORIES.map((category) => (
          <button
            key={category.id}
            type="button"
            title={category.label}
            aria-label={category.label}
            aria-pressed={category === openCategory}
            onClick={() => setOpenCategory(category)}
            className={cn(
              "grid h-9 w-10 place-items-center rounded-control text-[18px] -outline-offset-2",
              category === openCategory ? "bg-brand-tint" : "hover:bg-header",
            )}
          >
            {category.icon}
          </button>
        ))}
      </div>
      <h4 className="px-2 font-semibold text-subtle text-tiny uppercase leading-7 tracking-[0.06em]">
        {openCategory.label}
      </h4>
      <div className="grid max-h-56 grid-cols-8 overflow-y-auto short:max-h-40">
        {openCategory.emojis.map((emoji) => (
          <button
            key={emoji}
            type="button"
            onClick={() => onSelect(emoji)}
            className="h-9 rounded-control text-[20px] -outline-offset-2 hover:bg-header"
          >
            {emoji}
          </button>
        ))}
      </div>
    </PickerPopover>
  );
}
