import { readImageInfo } from "@/rules/files/images";
import { LOGO_DATA_URL, MAX_LETTERHEAD_IMAGE_BYTES } from "@/rules/secretarial/documents/letterheads";
import { Button } from "@/ui/kit/Button";
import { showErrorToast, useToastStore } from "@/ui/kit/overlays/toastStore";
import { bytesOf } from "./pictures";

const MOST_KB = Math.round(MAX_LETTERHEAD_IMAGE_BYTES / 1000);

/** A picture that the user chooses, as a data URL. Nothing when he doesn't, or chooses none that can be printed. */
async function pickImage(): Promise<string | undefined> {
  const warn = (title: string, body?: string) => {
    useToastStore.getState().push({ title, body, tone: "warning" });
    return undefined;
  };
  const file = await window.api
    .pickFile()
    .catch((error) => showErrorToast("Could not read that image", error));
  if (!file) return undefined;
  const { mimeType, base64Data } = file;
  if (!["image/png", "image/jpeg"].includes(mimeType)) return warn("Choose a PNG or JPEG image");
  if ((base64Data.length * 3) / 4 > MAX_LETTERHEAD_IMAGE_BYTES) {
    return warn("Image too large", `Use an image under ${MOST_KB} KB.`);
  }
  // The type above comes from the file's name, which may say anything.
  const image = `data:image/${readImageInfo(bytesOf(base64Data))?.kind};base64,${base64Data}`;
  return LOGO_DATA_URL.test(image) ? image : warn("Could not read that image");
}

interface LetterheadImageFieldProps {
  label: string;
  /** What the picture is for. */
  hint: string;
  /** What more there is to say about its size. */
  advice?: string;
  image?: string;
  /** Without it the picture can only be looked at. */
  onChange?: (image: string | undefined) => void;
}

/** A banner of a letterhead. */
export const LetterheadImageField = ({
  label,
  hint,
  advice = "",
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
    <p className="text-faint text-small">{`${hint} PNG or JPEG under ${MOST_KB} KB${advice}.`}</p>
  </fieldset>
);
