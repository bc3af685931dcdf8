/** Set while building: where the installed app finds its server. */
declare const BUILT_API_URL: string;

/** Where the API server answers. */
export const apiAddress = (process.env.KAVLO_API_URL || BUILT_API_URL).replace(/\/+$/, "");
