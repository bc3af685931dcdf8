import { blocksToDocxBase64 } from "./docx";

// A web worker. It receives the arguments of `blocksToDocxBase64`, and sends back the file.
addEventListener("message", ({ data }: MessageEvent<Parameters<typeof blocksToDocxBase64>>) => {
  blocksToDocxBase64(...data).then((file) => postMessage(file), reportError);
});
