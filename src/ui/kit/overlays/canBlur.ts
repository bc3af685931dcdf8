/** What draws in place of a graphics card. */
const BY_PROCESSOR = /SwiftShader|llvmpipe|Basic Render/;

let known: boolean | undefined;

/**
 * Whether a graphics card draws the window. Without one all that lies behind a dialog would be blurred anew at each key
 * typed in it, which takes 0.2 s.
 */
export function canBlur(): boolean {
  if (known === undefined) {
    const drawer = document
      .createElement("canvas")
      .getContext("webgl", { failIfMajorPerformanceCaveat: true });
    const names = drawer?.getExtension("WEBGL_debug_renderer_info");
    known = !!names && !BY_PROCESSOR.test(drawer?.getParameter(names.UNMASKED_RENDERER_WEBGL));
  }
  return known;
}
