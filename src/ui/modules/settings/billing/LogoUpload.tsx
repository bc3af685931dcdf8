import { Upload, UserRound } from "lucide-react";
import type { BillingOrg } from "@/contract/billingOrgs";
import { useUploadBillingOrgLogo } from "@/ui/data/billingOrgs";
import { Button } from "@/ui/kit/Button";
import { Icon } from "@/ui/kit/Icon";
import { IconTile } from "@/ui/kit/IconTile";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { useSaving } from "@/ui/records/useSaving";

const MAX_LOGO_BYTES = 800 * 1024;

/** Returns an error message if the selected file has a wrong type or is too large. */
function findLogoError(file: { mimeType: string; base64Data: string }) {
  if (!["image/jpeg", "image/png"].includes(file.mimeType)) {
    return { title: "Unsupported file type", body: "Please choose a JPG or PNG." };
  }
  if (Math.ceil((file.base64Data.length * 3) / 4) > MAX_LOGO_BYTES) {
    return { title: "File too large", body: "Max file size is 800KB." };
  }
}

/** Uploads the logo for an organisation's invoices. This is only possible after the organisation has been saved. */
export function LogoUpload({ org }: { org?: BillingOrg }) {
  const upload = useUploadBillingOrgLogo();
  const { save, isSaving } = useSaving(
    async (id: string) => {
      const file = await window.api.pickFile();
      const logoError = file && findLogoError(file);
      if (logoError) useToastStore.getState().push({ ...logoError, tone: "danger" });
      else if (file) await upload.mutateAsync({ id, ...file });
    },
    { errorTitle: "Could not upload logo" },
  );
  return (
    <div className="mb-4 flex items-center gap-4">
      <IconTile icon={UserRound} hue="purple" size={56} shape="circle" />
      <div className="text-small text-subtle">
        {/* The logo's file name shows that there is a logo, because the image itself isn't shown here. */}
        {org?.logoOriginalName && (
          <p className="max-w-80 truncate font-medium text-primary">{org.logoOriginalName}</p>
        )}
        <p>Max File Size : 800KB</p>
        <p>Supported File Types : JPG or PNG</p>
      </div>
      <Button
        variant="link"
        className="ml-auto"
        disabled={!org || isSaving}
        onClick={() => org && save(org.id)}
      >
        <Icon icon={Upload} size={14} />
        {isSaving ? "Uploading…" : "Upload Profile Picture"}
      </Button>
    </div>
  );
}
