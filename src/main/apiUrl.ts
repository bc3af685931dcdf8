/** The API server of the installed app. The build replaces this name by the URL. */
declare const BUILT_API_URL: string;

export const apiUrl = (process.env.KAVLO_API_URL || BUILT_API_URL).replace(/\/+$/, "");
