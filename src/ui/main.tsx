import "./kit/theme.css";
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";

createRoot(document.getElementById("root")!).render(
  <StrictMode>
    <p className="text-page font-semibold text-primary bg-card">Kavlo ₹</p>
  </StrictMode>,
);
