import { Download, RotateCw, X } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import type { UpdateEvent } from "@/bridge/channels";
import { saveNotesNow } from "@/ui/data/notes";
import { Button } from "@/ui/kit/Button";
import { IconTile } from "@/ui/kit/IconTile";
import { AlertModal } from "@/ui/kit/overlays/AlertModal";
import { useFreeCorner } from "@/ui/kit/overlays/useFreeCorner";
import { RoundButton } from "@/ui/kit/RoundButton";
import { endPage } from "./confirmClose";

/** Offers the update that was downloaded, and tells when looking for one failed. */
export function UpdateBanner() {
  const [event, setEvent] = useState<UpdateEvent>();
  const [isDismissed, setIsDismissed] = useState(false);
  const [isInstalling, setIsInstalling] = useState(false);
  useEffect(
    () =>
      window.api.onUpdateEvent((news) => {
        setEvent(news);
        if (news.kind !== "downloaded" && news.kind !== "error") return;
        setIsDismissed(false);
        // An installation that was refused may be tried again.
        setIsInstalling(false);
      }),
    [],
  );
  const hasNews = event?.kind === "downloaded" || event?.kind === "error";
  const card = useRef<HTMLElement>(null);
  useFreeCorner(card, hasNews && !isDismissed);
  if (!hasNews || isDismissed) return null;

  const isReady = event.kind === "downloaded";
  const install = () =>
    endPage(() => {
      setIsInstalling(true);
      // The installer doesn't wait for what the page sends while it closes.
      saveNotesNow();
      window.api.quitAndInstallUpdate();
    });
  return (
    // A footer, so that toasts stand above it.
    <footer ref={card} className="fixed right-5 bottom-5 z-10 w-85">
      <section
        aria-label="Update"
        className="flex items-start gap-3 rounded-card border border-popover bg-card p-3 shadow-popover"
      >
        <IconTile icon={isReady ? Download : RotateCw} hue={isReady ? "blue" : "red"} shape="circle" />
        <div role="status" className="min-w-0 flex-1">
          <h2 className="font-semibold text-primary">
            {isReady ? `Update ready — v${event.version}` : "Update check failed"}
          </h2>
          <p className="break-words text-small text-subtle">
            {isReady ? "Restart to install the latest version." : event.message}
          </p>
          {isReady && (
            <div className="mt-3 flex gap-2">
              <Button variant="primary" disabled={isInstalling} onClick={install}>
                {isInstalling ? "Restarting…" : "Restart & Update"}
              </Button>
              <Button onClick={() => setIsDismissed(true)}>Later</Button>
            </div>
          )}
          {isInstalling && (
            // Until the window closes: what was typed meanwhile would be lost.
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
