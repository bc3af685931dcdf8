import { TriangleAlert } from "lucide-react";
import { Component, type ReactNode } from "react";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { reloadPage } from "@/ui/shell/confirmClose";

/** Keeps the frame standing when a screen breaks, so that the user can go elsewhere. */
export class ScreenBoundary extends Component<{ children: ReactNode }> {
  override state = { isBroken: false };

  static getDerivedStateFromError() {
    return { isBroken: true };
  }

  override render() {
    if (!this.state.isBroken) return this.props.children;
    return (
      <div role="alert" className="grid min-h-0 flex-1 place-items-center overflow-auto">
        <EmptyState
          size="lg"
          icon={TriangleAlert}
          hue="red"
          title="This screen stopped working"
          description="All that was saved is safe. Load it again, or go on elsewhere."
          action={<Button onClick={reloadPage}>Try again</Button>}
        />
      </div>
    );
  }
}
