import { Download, RotateCw, X } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import type { UpdateEvent } from "@/bridge/channels";
import { saveNotesNow } from "@/ui/data/notes";
import { Button } from "@/ui/kit/Button";
import { IconTile } from "@/ui/kit/IconTile";
import { AlertModal } from "@/ui/kit/overlays/AlertModal";
import { useFreeCorner } from "@/ui/kit/overlays/useFreeCorner";
import { RoundButton } from "@/ui/kit/RoundButton";
import { confirmQuit } from "./confirmClose";

/** Offers to install a downloaded update, or shows why updating has failed. */
export function UpdateBanner() {
  const [event, setEvent] = useState<UpdateEvent>();
  const [isDismissed, setIsDismissed] = useState(false);
  const [isInstalling, setIsInstalling] = useState(false);
  useEffect(
    () =>
      window.api.onUpdateEvent((newEvent) => {
        setEvent(newEvent);
        if (newEvent.kind !== "downloaded" && newEvent.kind !== "error") return;
        setIsDismissed(false);
        // After a failed installation, the user can try again.
        setIsInstalling(false);
      }),
    [],
  );
  const hasMessage = event?.kind === "downloaded" || event?.kind === "error";
  const banner = useRef<HTMLElement>(null);
  useFreeCorner(banner, hasMessage && !isDismissed);
  if (!hasMessage || isDismissed) return null;

  const isDownloaded = event.kind === "downloaded";
  const install = () =>
    confirmQuit(() => {
      setIsInstalling(true);
      // Notes are usually saved when the window closes, but the installer wouldn't wait for that.
      saveNotesNow();
      window.api.quitAndInstallUpdate();
    });
  return (
    // Toasts are shown above `footer` elements, so they don't cover the banner.
    <footer ref={banner} className="fixed right-5 bottom-5 z-10 w-85">
      <section
        aria-label="Update"
        className="flex items-start gap-3 rounded-card border border-popover bg-card p-3 shadow-popover"
      >
        <IconTile
          icon={isDownloaded ? Download : RotateCw}
          hue={isDownloaded ? "blue" : "red"}
          shape="circle"
        />
        <div role="status" className="min-w-0 flex-1">
          <h2 className="font-semibold text-primary">
            {isDownloaded ? `Update ready — v${event.version}` : "Update check failed"}
          </h2>
          <p className="break-words text-small text-subtle">
            {isDownloaded ? "Restart to install the latest version." : event.message}
          </p>
          {isDownloaded && (
            <div className="mt-3 flex gap-2">
              <Button variant="primary" disabled={isInstalling} onClick={install}>
                {isInstalling ? "Restarting…" : "Restart & Update"}
              </Button>
              <Button onClick={() => setIsDismissed(true)}>Later</Button>
            </div>
          )}
          {isInstalling && (
            // Blocks the window until it closes, because new input would be lost.
            <AlertModal
              icon={RotateCw}
              hue="blue"
              title="Restarting…"
              description="Your last changes are being saved first."
            />
          )}
        </div>
        <RoundButton
          icon={X}
          size={26}
          iconSize={14}
          surface="bare"
          aria-label="Dismiss"
          onClick={() => setIsDismissed(true)}
        />
      </section>
    </footer>
  );
}
