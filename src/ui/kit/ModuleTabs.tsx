import type { ComponentProps } from "react";
import { SegmentedTabs } from "./SegmentedTabs";

/** The tabs of a whole module, on the line that ends its header. The tab's content follows in a `ScreenBody`. */
export const ModuleTabs = (props: Omit<ComponentProps<typeof SegmentedTabs>, "variant">) => (
  <div className="shrink-0 border-faint border-b px-5 pt-1 narrow:px-4 short:pt-0">
    <SegmentedTabs {...props} />
  </div>
);
