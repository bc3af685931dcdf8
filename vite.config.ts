import { resolve } from "node:path";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

/** The page. Host, bridge script and server are built by scripts/build.mjs. */
export default defineConfig({
  root: "src/ui",
  // The installed page is loaded from its file.
  base: "./",
  resolve: { alias: { "@": resolve("src") } },
  plugins: [react(), tailwindcss()],
  build: { outDir: resolve("dist/page"), emptyOutDir: true, target: "chrome150", assetsInlineLimit: 0 },
});
