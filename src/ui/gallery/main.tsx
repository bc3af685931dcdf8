import "@/ui/kit/theme.css";
import "@/ui/kit/doubleClicks";
import "@/ui/kit/titlesOfCutText";
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { LeaveQuestion } from "@/ui/kit/overlays/LeaveQuestion";
import { Gallery } from "./Gallery";

createRoot(document.getElementById("root")!).render(
  <StrictMode>
    <Gallery />
    <LeaveQuestion />
  </StrictMode>,
);
