import { app } from "electron";

/** Set by `npm run dev`. Otherwise the page is loaded from its file. */
export const developmentPageUrl = app.isPackaged ? undefined : process.env.KAVLO_PAGE_URL;
