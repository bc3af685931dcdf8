import { Bookmark, Star } from "lucide-react";
import type { EmailMessage } from "@/contract/emailMessages";
import type { RendererInput } from "@/contract/registry";

export type MarkMessage = (input: RendererInput<"emailMessages.updateFlags">) => void;

/** The buttons that star a message or mark it as important. `toggledFlag` is the change that a click makes. */
export const messageMarkButtons = ({ id, isFlagged, isImportant }: EmailMessage) => [
  {
    name: "star",
    icon: Star,
    isSet: isFlagged,
    title: isFlagged ? "Unstar" : "Star",
    activeClass: "[&_svg]:fill-amber text-amber-text",
    toggledFlag: { id, isFlagged: !isFlagged },
  },
  {
    name: "important",
    icon: Bookmark,
    isSet: isImportant,
    title: isImportant ? "Mark not important" : "Mark as important",
    activeClass: "[&_svg]:fill-current text-purple",
    toggledFlag: { id, isImportant: !isImportant },
  },
];
