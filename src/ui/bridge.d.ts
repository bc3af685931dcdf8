import type { Api } from "@/bridge/api";

declare global {
  interface Window {
    api: Api;
  }
}
