import { resolve } from "node:path";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig, type Plugin } from "vite";
import { buildCsp } from "./src/main/contentSecurityPolicy.ts";

/**
 * Adds the content security policy to the built page. During development, the main process sends a less strict one as a
 * header.
 */
const contentSecurityPolicy: Plugin = {
  name: "content-security-policy",
  apply: "build",
  transformIndexHtml: () => [
    {
      tag: "meta",
      attrs: { "http-equiv": "Content-Security-Policy", content: buildCsp(false, true) },
      injectTo: "head-prepend",
    },
  ],
};

/** Builds the renderer. `scripts/build.mjs` builds everything else. */
export default defineConfig({
  root: "src/ui",
  // The page is loaded from a file, so its URLs must be relative.
  base: "./",
  resolve: { alias: { "@": resolve("src") } },
  plugins: [react(), tailwindcss(), contentSecurityPolicy],
  build: { outDir: resolve("dist/page"), emptyOutDir: true, target: "chrome150", assetsInlineLimit: 0 },
});
