import { resolve } from "node:path";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig, type Plugin } from "vite";
import { buildCsp } from "./src/main/contentSecurityPolicy.ts";

/** The installed page carries its policy itself. While developing, a looser one comes as a header. */
const policyElement: Plugin = {
  name: "policy-element",
  apply: "build",
  transformIndexHtml: () => [
    {
      tag: "meta",
      attrs: { "http-equiv": "Content-Security-Policy", content: buildCsp(false, true) },
      injectTo: "head-prepend",
    },
  ],
};

/** The page. Host, bridge script and server are built by scripts/build.mjs. */
export default defineConfig({
  root: "src/ui",
  // The installed page is loaded from its file.
  base: "./",
  resolve: { alias: { "@": resolve("src") } },
  plugins: [react(), tailwindcss(), policyElement],
  build: { outDir: resolve("dist/page"), emptyOutDir: true, target: "chrome150", assetsInlineLimit: 0 },
});
