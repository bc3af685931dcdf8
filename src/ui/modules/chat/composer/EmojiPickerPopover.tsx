import { useState } from "react";
import { cn } from "@/ui/kit/cn";
import { EMOJI_CATEGORIES } from "./emojis";
import { PickerPopover } from "./PickerPopover";

interface EmojiPickerPopoverProps {
  onSelect: (emoji: string) => void;
  onClose: () => void;
}

/** It stays open, for more than one. */
export function EmojiPickerPopover({ onSelect, onClose }: EmojiPickerPopoverProps) {
  const [open, setOpen] = useState(EMOJI_CATEGORIES[0]);
  return (
    <PickerPopover label="Emojis" onClose={onClose}>
      <div className="flex gap-1">
        {EMOJI_CATEGORIES.map((category) => (
          <button
            key={category.id}
            type="button"
            title={category.label}
            aria-label={category.label}
            aria-pressed={category === open}
            onClick={() => setOpen(category)}
            className={cn(
              "grid h-9 w-10 place-items-center rounded-control text-[18px] -outline-offset-2",
              category === open ? "bg-brand-tint" : "hover:bg-header",
            )}
          >
            {category.icon}
          </button>
        ))}
      </div>
      <h4 className="px-2 font-semibold text-subtle text-tiny uppercase leading-7 tracking-[0.06em]">
        {open.label}
      </h4>
      <div className="grid max-h-56 grid-cols-8 overflow-y-auto short:max-h-40">
        {open.emojis.map((emoji) => (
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
