import { TriangleAlert } from "lucide-react";
import { Component, type ReactNode } from "react";
import { Button } from "@/ui/kit/Button";
import { EmptyState } from "@/ui/kit/EmptyState";
import { reloadWindow } from "@/ui/shell/confirmClose";

/** Shows an error in place of a crashed screen, so that the user can still open other screens. */
export class ScreenErrorBoundary extends Component<{ children: ReactNode }> {
  override state = { hasError: false };

  static getDerivedStateFromError() {
    return { hasError: true };
  }

  override render() {
    if (!this.state.hasError) return this.props.children;
    return (
      <div role="alert" className="grid min-h-0 flex-1 place-items-center overflow-auto">
        <EmptyState
          size="lg"
          icon={TriangleAlert}
          hue="red"
          title="This screen stopped working"
          description="Everything that you saved is safe. Try again, or open another screen."
          action={<Button onClick={reloadWindow}>Try again</Button>}
        />
      </div>
    );
  }
}
