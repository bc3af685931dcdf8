import { join } from "node:path";

export const iconPath = join(__dirname, "../../resources/icon.png");
