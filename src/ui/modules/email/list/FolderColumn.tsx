import { Pencil } from "lucide-react";
import type { useEmailFolderCounts } from "@/ui/data/email";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { Icon } from "@/ui/kit/Icon";
import { FOLDER_META, SIDEBAR_FOLDERS, type SidebarFolder } from "./folders";

interface FolderColumnProps {
  counts: ReturnType<typeof useEmailFolderCounts>["data"];
  activeFolder: SidebarFolder;
  onSelect: (folder: SidebarFolder) => void;
  onCompose: () => void;
}

/** In a narrow window, it only shows icons. */
export function FolderColumn({ counts, activeFolder, onSelect, onCompose }: FolderColumnProps) {
  return (
    <nav
      aria-label="Folders"
      className="flex w-50 shrink-0 flex-col gap-0.5 overflow-y-auto bg-tint p-3 max-[1359px]:w-14 max-[1359px]:px-2 max-[1359px]:[scrollbar-width:none]"
    >
      <Button
        variant="primary"
        title="Compose"
        aria-label="Compose"
        className="mb-2.5 h-9 text-base max-[1359px]:px-0"
        onClick={onCompose}
      >
        <Icon icon={Pencil} size={14} />
        <span className="max-[1359px]:hidden">Compose</span>
      </Button>
      {SIDEBAR_FOLDERS.map((folder) => {
        const { label, icon, counts: countKind } = FOLDER_META[folder];
        const count = counts?.[folder]?.[countKind];
        return (
          <button
            key={folder}
            type="button"
            title={label}
            aria-current={folder === activeFolder || undefined}
            onClick={() => onSelect(folder)}
            className={cn(
              "flex h-9 shrink-0 items-center gap-2.5 rounded-control px-2.5 -outline-offset-2 max-[1359px]:justify-center",
              folder === activeFolder
                ? "bg-brand-tint font-semibold text-brand"
                : "text-muted hover:bg-search",
            )}
          >
            <Icon icon={icon} size={16} />
            <span className="max-[1359px]:sr-only">{label}</span>
            {count ? (
              <span className="ml-auto font-medium font-mono text-small max-[1359px]:sr-only">{count}</span>
            ) : null}
          </button>
        );
      })}
    </nav>
  );
}
