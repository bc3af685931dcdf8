import "./kit/theme.css";
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { TitleBar } from "./shell/TitleBar";

createRoot(document.getElementById("root")!).render(
  <StrictMode>
    <div className="flex h-full flex-col">
      <TitleBar />
    </div>
  </StrictMode>,
);
