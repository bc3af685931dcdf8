import { join } from "node:path";

/** The application's icon, for its window and its notifications. */
export const icon = join(__dirname, "../../resources/icon.png");
