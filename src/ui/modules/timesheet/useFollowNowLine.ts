import { type RefObject, useLayoutEffect } from "react";
import { HOUR_HEIGHT, timeToOffset } from "@/rules/timesheet/timeSlots";
import { HEADER_HEIGHT } from "./TimeTable";

const SECOND_MS = 1000;

/**
 * Updates the CSS variable `--now` each second. It contains the hours since midnight, and positions the lines for the
 * current time without rendering anything again. The current time stays in the middle of the scroll area until the user
 * scrolls or clicks there.
 */
export function useFollowNowLine(scrollAreaRef: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const scrollArea = scrollAreaRef.current;
    if (!scrollArea) return;
    let isFollowing = true;
    let automaticScrollTop = 0;
    function updateTime() {
      // biome-ignore lint/plugin: a timer calls this function each second
      const hours = timeToOffset(Date.now());
      scrollArea!.style.setProperty("--now", String(hours));
      if (!isFollowing) return;
      scrollArea!.scrollTop = HEADER_HEIGHT + hours * HOUR_HEIGHT - scrollArea!.clientHeight / 2;
      automaticScrollTop = scrollArea!.scrollTop;
    }
    const stopFollowing = () => {
      isFollowing = false;
    };
    const handleScroll = () => scrollArea.scrollTop !== automaticScrollTop && stopFollowing();

    updateTime();
    const timer = setInterval(updateTime, SECOND_MS);
    scrollArea.addEventListener("scroll", handleScroll);
    scrollArea.addEventListener("pointerdown", stopFollowing);
    return () => {
      clearInterval(timer);
      scrollArea.removeEventListener("scroll", handleScroll);
      scrollArea.removeEventListener("pointerdown", stopFollowing);
    };
  }, [scrollAreaRef]);
}
