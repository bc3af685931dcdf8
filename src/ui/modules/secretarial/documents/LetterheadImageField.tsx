import { readImageInfo } from "@/rules/files/images";
import { LOGO_DATA_URL, MAX_LETTERHEAD_IMAGE_BYTES } from "@/rules/secretarial/documents/letterheads";
import { Button } from "@/ui/kit/Button";
import { showErrorToast, useToastStore } from "@/ui/kit/overlays/toastStore";
import { decodeBase64 } from "./images";

const MAX_IMAGE_KB = Math.round(MAX_LETTERHEAD_IMAGE_BYTES / 1000);

/** Lets the user choose an image. Returns it as a data URL, or undefined if the user cancels or it can't be printed. */
async function pickImage(): Promise<string | undefined> {
  const showWarning = (title: string, body?: string) => {
    useToastStore.getState().push({ title, body, tone: "warning" });
    return undefined;
  };
  const file = await window.api
    .pickFile()
    .catch((error) => showErrorToast("Could not read that image", error));
  if (!file) return undefined;
  const { mimeType, base64Data } = file;
  if (!["image/png", "image/jpeg"].includes(mimeType)) return showWarning("Choose a PNG or JPEG image");
  if ((base64Data.length * 3) / 4 > MAX_LETTERHEAD_IMAGE_BYTES) {
    return showWarning("Image too large", `Use an image under ${MAX_IMAGE_KB} KB.`);
  }
  // `mimeType` depends only on the file's name, so the real type is read from the file's contents.
  const image = `data:image/${readImageInfo(decodeBase64(base64Data))?.kind};base64,${base64Data}`;
  return LOGO_DATA_URL.test(image) ? image : showWarning("Could not read that image");
}

interface LetterheadImageFieldProps {
  label: string;
  /** Explains where the image is printed. */
  hint: string;
  /** Continues the sentence about the allowed file types and size. */
  sizeAdvice?: string;
  image?: string;
  /** Without this function, the image is read-only. */
  onChange?: (image: string | undefined) => void;
}

/** The header or footer image of a letterhead, with the buttons to change it. */
export const LetterheadImageField = ({
  label,
  hint,
  sizeAdvice = "",
  image,
  onChange,
}: LetterheadImageFieldProps) => (
  <fieldset className="col-span-12 flex flex-col gap-1">
    <legend className="mb-1 font-medium text-secondary text-small">{label}</legend>
    <div className="flex items-center gap-2">
      {image && (
        <div className="min-w-0 flex-1 rounded-control border border-subtle px-2 py-1.5">
          <img src={image} alt="" className="max-h-17 max-w-full" />
        </div>
      )}
      {onChange && (
        <Button onClick={() => pickImage().then((picked) => picked && onChange(picked))}>
          {image ? "Change image" : "Upload image"}
        </Button>
      )}
      {onChange && image && (
        <Button variant="quietDanger" onClick={() => onChange(undefined)}>
          Remove
        </Button>
      )}
    </div>
    <p className="text-faint text-small">{`${hint} PNG or JPEG under ${MAX_IMAGE_KB} KB${sizeAdvice}.`}</p>
  </fieldset>
);
