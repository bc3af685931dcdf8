import { Bookmark, Star } from "lucide-react";
import type { EmailMessage } from "@/contract/emailMessages";
import type { RendererInput } from "@/contract/registry";

export type Mark = (input: RendererInput<"emailMessages.updateFlags">) => void;

/** The two marks that the user sets on a mail, in a list and above the mail itself. */
export const marksOf = ({ id, isFlagged, isImportant }: EmailMessage) => [
  {
    name: "star",
    icon: Star,
    isSet: isFlagged,
    title: isFlagged ? "Unstar" : "Star",
    look: "[&_svg]:fill-amber text-amber-text",
    toggled: { id, isFlagged: !isFlagged },
  },
  {
    name: "important",
    icon: Bookmark,
    isSet: isImportant,
    title: isImportant ? "Mark not important" : "Mark as important",
    look: "[&_svg]:fill-current text-purple",
    toggled: { id, isImportant: !isImportant },
  },
];
