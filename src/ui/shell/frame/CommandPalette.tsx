import { Search } from "lucide-react";
import { Dialog } from "radix-ui";
import { type KeyboardEvent, useId, useState } from "react";
import { COMMAND_MODULES } from "@/contract/constants/permissions";
import { useAuthStore } from "@/ui/data/authStore";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { confirmLeave } from "@/ui/kit/overlays/confirmLeave";
import { Modal } from "@/ui/kit/overlays/Modal";
import { MODULE_META } from "@/ui/navigation/modules";
import { openModule, useShellStore } from "@/ui/navigation/shellStore";
import { confirmLeaveApp } from "@/ui/shell/confirmClose";

interface Command {
  label: string;
  group: string;
  shortcut?: string;
  /** Asks the user before the command discards unsaved text. The default `confirmLeave` only checks open dialogs. */
  confirmRun?: typeof confirmLeave;
  run: () => void;
}

const COMMANDS: Command[] = [
  ...COMMAND_MODULES.map((module) => ({
    label: `Go to ${MODULE_META[module].label}`,
    group: "Navigation",
    run: () => openModule(module),
  })),
  {
    label: "Sign out",
    group: "Account",
    shortcut: "Ctrl Q",
    confirmRun: confirmLeaveApp,
    run: () => useAuthStore.getState().logout(),
  },
];

/** A dialog in which the user finds commands by typing, such as "Go to Leads". */
export function CommandPalette() {
  const isOpen = useShellStore((store) => store.paletteOpen);
  const close = () => useShellStore.getState().setPaletteOpen(false);
  if (!isOpen) return null;
  return (
    <Modal
      onClose={close}
      aria-describedby={undefined}
      className="mt-[18vh] w-150 self-start"
      // Fits into the window even if the user has zoomed in.
      style={{ maxHeight: "calc(82vh - 54px)" }}
    >
      <Dialog.Title className="sr-only">Command palette</Dialog.Title>
      <CommandSearch onClose={close} />
    </Modal>
  );
}

function CommandSearch({ onClose }: { onClose: () => void }) {
  const [query, setQuery] = useState("");
  const [highlightedIndex, setHighlightedIndex] = useState(0);
  const listId = useId();
  const matchingCommands = COMMANDS.filter(({ label }) => label.toLowerCase().includes(query.toLowerCase()));

  const closeAndRun = ({ confirmRun = confirmLeave, run: runCommand }: Command) => {
    onClose();
    confirmRun(runCommand);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // While text is composed with an input method, for example in Hindi, these keys select a word.
    if (matchingCommands.length === 0 || event.nativeEvent.isComposing) return;
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (step)
      setHighlightedIndex((highlightedIndex + step + matchingCommands.length) % matchingCommands.length);
    else if (event.key === "Enter") closeAndRun(matchingCommands[highlightedIndex]);
    else return;
    event.preventDefault();
  };

  return (
    <>
      <div className="flex h-12 shrink-0 items-center gap-3 border-faint border-b px-4">
        <Icon icon={Search} color="faint" />
        <input
          role="combobox"
          aria-expanded
          aria-controls={listId}
          aria-activedescendant={matchingCommands.length > 0 ? `${listId}${highlightedIndex}` : undefined}
          aria-label="Command"
          autoComplete="off"
          spellCheck={false}
          placeholder="Type a command or module…"
          className="h-full min-w-0 flex-1 text-heading text-primary outline-none"
          value={query}
          onChange={(event) => {
            setQuery(event.target.value);
            setHighlightedIndex(0);
          }}
          onKeyDown={onKeyDown}
        />
      </div>
      <div id={listId} role="listbox" aria-label="Commands" className="max-h-80 overflow-y-auto p-1.5">
        {matchingCommands.map((command, index) => (
          <button
            key={command.label}
            ref={(row) => {
              if (index === highlightedIndex) row?.scrollIntoView({ block: "nearest" });
            }}
            id={`${listId}${index}`}
            type="button"
            role="option"
            aria-selected={index === highlightedIndex}
            className={cn(
              "flex h-9 w-full items-center gap-3 rounded-control px-2.5 text-left text-base",
              index === highlightedIndex ? "bg-header text-primary" : "text-body",
            )}
            onFocus={() => setHighlightedIndex(index)}
            onPointerMove={() => setHighlightedIndex(index)}
            onClick={() => closeAndRun(command)}
          >
            <span className="min-w-0 flex-1 truncate">{command.label}</span>
            <span className="text-faint text-small">{command.group}</span>
            {command.shortcut && <span className="font-mono text-faint text-tiny">{command.shortcut}</span>}
          </button>
        ))}
      </div>
      {matchingCommands.length === 0 && (
        <p role="status" className="mx-4 mb-4 line-clamp-3 shrink-0 break-words text-center text-faint">
          No commands match “{query}”.
        </p>
      )}
      <footer className="flex shrink-0 gap-4 border-faint border-t bg-tint px-4 py-2 text-faint text-tiny">
        <span>↑↓ navigate</span>
        <span>↵ run</span>
        <span>esc close</span>
      </footer>
    </>
  );
}
