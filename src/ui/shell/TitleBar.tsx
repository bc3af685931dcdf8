import { Minus, Square, X } from "lucide-react";
import { type CSSProperties, useEffect, useState } from "react";
import { useLiveConnection } from "@/ui/data/api/liveConnection";
import { useAuthStore } from "@/ui/data/authStore";
import { Icon } from "@/ui/kit/Icon";
import { AppMenuBar } from "./AppMenuBar";
import kavloLogo from "./kavlo-logo.png";

// Electron's CSS property `app-region` is missing in React's types.
const dragRegion = { appRegion: "drag" } as CSSProperties;
const noDragRegion = { appRegion: "no-drag" } as CSSProperties;

/** Replaces the operating system's title bar: the user can drag the window by it. */
export function TitleBar({ showMenuBar = true }: { showMenuBar?: boolean }) {
  const { isAuthenticated, orgName } = useAuthStore();
  const isPolling = useLiveConnection(({ isPolling }) => isPolling);
  return (
    <header
      style={dragRegion}
      className="flex h-9.5 shrink-0 items-center border-chrome border-b bg-chrome pl-3.5 text-chrome-muted text-control"
    >
      <img src={kavloLogo} alt="Kavlo" className="mr-2 size-4" />
      <span aria-hidden className="font-bold text-chrome text-heading tracking-tight">
        Kavlo
      </span>
      {isAuthenticated && (
        <>
          <span className="mx-2">—</span>
          <span className="truncate">{orgName}</span>
        </>
      )}
      {showMenuBar && (
        <div style={noDragRegion} className="mr-8 ml-4 shrink-0">
          <AppMenuBar />
        </div>
      )}
      {isPolling && (
        <span
          role="status"
          className="flex-1 truncate pr-3 text-right"
          title="The live connection to the server is interrupted, so Kavlo loads changes only every 30 seconds."
        >
          Changes show with a delay
        </span>
      )}
      <WindowButtons />
    </header>
  );
}

const WindowButtons = () => {
  const isMaximized = useIsMaximized();
  const buttonClass = "grid h-full w-11.5 place-items-center hover:bg-chrome-hover hover:text-chrome";
  return (
    <div
      style={noDragRegion}
      // The buttons also work while a dialog is open. Without `stopPropagation`, the dialog would close, because it
      // treats the click as one outside.
      className="pointer-events-auto relative z-20 ml-auto flex h-full shrink-0"
      onPointerDown={(event) => event.stopPropagation()}
    >
      <button
        type="button"
        aria-label="Minimize"
        className={buttonClass}
        onClick={() => window.api.window.minimize()}
      >
        <Icon icon={Minus} size={15} />
      </button>
      <button
        type="button"
        aria-label={isMaximized ? "Restore" : "Maximize"}
        className={buttonClass}
        onClick={() => window.api.window.toggleMaximize()}
      >
        <Icon icon={Square} size={12} />
      </button>
      <button
        type="button"
        aria-label="Close"
        className="grid h-full w-11.5 place-items-center hover:bg-danger hover:text-on-brand"
        onClick={() => window.api.window.close()}
      >
        <Icon icon={X} />
      </button>
    </div>
  );
};

function useIsMaximized(): boolean {
  const [isMaximized, setIsMaximized] = useState(false);
  useEffect(() => {
    window.api.window.isMaximized().then(setIsMaximized);
    return window.api.window.onMaximizeChanged(setIsMaximized);
  }, []);
  return isMaximized;
}
