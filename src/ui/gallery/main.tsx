import "@/ui/kit/theme.css";
import "@/ui/kit/doubleClicks";
import "@/ui/kit/truncatedTextTitles";
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { ConfirmLeaveDialog } from "@/ui/kit/overlays/ConfirmLeaveDialog";
import { Gallery } from "./Gallery";

createRoot(document.getElementById("root")!).render(
  <StrictMode>
    <Gallery />
    <ConfirmLeaveDialog />
  </StrictMode>,
);
