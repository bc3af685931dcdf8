import { type RefObject, useLayoutEffect } from "react";
import { HOUR_HEIGHT, timeToOffset } from "@/rules/timesheet/timeSlots";
import { HEAD_HEIGHT } from "./TimeTable";

const SECOND_MS = 1000;

/**
 * Moves the time of day on, each second, as the `--now` that the red lines stand at: nothing is drawn anew for it. It
 * stays in the middle of the view until the user scrolls or presses there.
 */
export function useFollowNowLine(area: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const view = area.current;
    if (!view) return;
    let isFollowing = true;
    let ownScroll = 0;
    function moveOn() {
      // biome-ignore lint/plugin: it moves on by itself
      const hours = timeToOffset(Date.now());
      view!.style.setProperty("--now", String(hours));
      if (!isFollowing) return;
      view!.scrollTop = HEAD_HEIGHT + hours * HOUR_HEIGHT - view!.clientHeight / 2;
      ownScroll = view!.scrollTop;
    }
    const stop = () => {
      isFollowing = false;
    };
    const scrolled = () => view.scrollTop !== ownScroll && stop();

    moveOn();
    const timer = setInterval(moveOn, SECOND_MS);
    view.addEventListener("scroll", scrolled);
    view.addEventListener("pointerdown", stop);
    return () => {
      clearInterval(timer);
      view.removeEventListener("scroll", scrolled);
      view.removeEventListener("pointerdown", stop);
    };
  }, [area]);
}
