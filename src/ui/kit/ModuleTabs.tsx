import type { ComponentProps } from "react";
import { SegmentedTabs } from "./SegmentedTabs";

/**
 * The main tabs of a module, at the bottom of its header. The content of the selected tab belongs in a `ScreenBody`.
 */
export const ModuleTabs = (props: Omit<ComponentProps<typeof SegmentedTabs>, "variant">) => (
  <div className="shrink-0 border-faint border-b px-5 pt-1 narrow:px-4 short:pt-0">
    <SegmentedTabs {...props} />
  </div>
);
