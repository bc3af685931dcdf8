import { app } from "electron";

/** The page's address while it is being developed (`npm run dev`). Otherwise the page comes from its file. */
export const developmentPage = app.isPackaged ? undefined : process.env.KAVLO_PAGE_URL;
