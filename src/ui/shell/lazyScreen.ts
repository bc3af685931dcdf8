import { type ComponentType, lazy } from "react";

/** A screen whose file loads when it is first shown. */
export const lazyScreen = <Props>(load: () => Promise<ComponentType<Props>>) =>
  lazy(async () => ({ default: await load() }));
