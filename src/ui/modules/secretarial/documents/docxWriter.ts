import { blocksToDocxBase64 } from "./docx";

// Runs beside the page, which sends what a document is made of and gets the file.
addEventListener("message", ({ data }: MessageEvent<Parameters<typeof blocksToDocxBase64>>) => {
  blocksToDocxBase64(...data).then((file) => postMessage(file), reportError);
});
