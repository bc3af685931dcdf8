import {
  Bold,
  Italic,
  List,
  ListOrdered,
  type LucideIcon,
  Smile,
  Strikethrough,
  TextAlignCenter,
  TextAlignStart,
  Underline,
} from "lucide-react";
import { Popover } from "radix-ui";
import { type ComponentProps, useState } from "react";
import { Icon } from "@/ui/kit/Icon";
import { POPUP_PROPS } from "@/ui/kit/overlays/popupProps";

const EMOJIS = ["😀", "😂", "😊", "👍", "🙏", "🎉", "❤️", "🔥", "✅", "👀", "📎", "💡"];

const TOOLS = [
  { title: "Bold", icon: Bold, command: "bold" },
  { title: "Italic", icon: Italic, command: "italic" },
  { title: "Underline", icon: Underline, command: "underline" },
  { title: "Strikethrough", icon: Strikethrough, command: "strikeThrough" },
  null,
  { title: "Align left", icon: TextAlignStart, command: "justifyLeft" },
  { title: "Align center", icon: TextAlignCenter, command: "justifyCenter" },
  { title: "Bulleted list", icon: List, command: "insertUnorderedList" },
  { title: "Numbered list", icon: ListOrdered, command: "insertOrderedList" },
];

interface ToolButtonProps extends ComponentProps<"button"> {
  icon: LucideIcon;
  title: string;
}

/** Doesn't take the focus when clicked, so that the selected text stays selected. */
export const ToolButton = ({ icon, title, ...rest }: ToolButtonProps) => (
  <button
    type="button"
    title={title}
    aria-label={title}
    onMouseDown={(event) => event.preventDefault()}
    className="grid size-7.5 shrink-0 place-items-center rounded-control text-muted hover:bg-header hover:text-primary"
    {...rest}
  >
    <Icon icon={icon} size={16} />
  </button>
);

interface FormattingBarProps {
  /** One of the browser's editing commands. */
  onCommand: (command: string, value?: string) => void;
}

export function FormattingBar({ onCommand }: FormattingBarProps) {
  const [isEmojiPickerOpen, setIsEmojiPickerOpen] = useState(false);
  return (
    <>
      {TOOLS.map((tool) =>
        tool ? (
          <ToolButton
            key={tool.command}
            icon={tool.icon}
            title={tool.title}
            onClick={() => onCommand(tool.command)}
          />
        ) : (
          <span key="divider" className="mx-1.5 h-4 shrink-0 border-popover border-l" />
        ),
      )}
      <span className="flex-1" />
      <Popover.Root open={isEmojiPickerOpen} onOpenChange={setIsEmojiPickerOpen}>
        <Popover.Trigger asChild>
          <ToolButton icon={Smile} title="Insert emoji" />
        </Popover.Trigger>
        <Popover.Portal>
          <Popover.Content
            aria-label="Emojis"
            side="top"
            sideOffset={6}
            {...POPUP_PROPS}
            className="z-10 grid grid-cols-6 rounded-card border border-popover bg-card p-1.5 shadow-popover outline-none"
          >
            {EMOJIS.map((emoji) => (
              <button
                key={emoji}
                type="button"
                onClick={() => {
                  onCommand("insertText", emoji);
                  setIsEmojiPickerOpen(false);
                }}
                className="size-9 rounded-control text-[18px] -outline-offset-2 hover:bg-header"
              >
                {emoji}
              </button>
            ))}
          </Popover.Content>
        </Popover.Portal>
      </Popover.Root>
    </>
  );
}
