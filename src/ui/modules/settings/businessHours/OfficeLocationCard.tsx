import { LocateFixed, MapPin } from "lucide-react";
import { useState } from "react";
import type { OfficeLocation } from "@/contract/constants/settings";
import { Button } from "@/ui/kit/Button";
import { NumberInput } from "@/ui/kit/fields/NumberInput";
import { Icon } from "@/ui/kit/Icon";
import { useToastStore } from "@/ui/kit/overlays/toastStore";
import { CardForm } from "@/ui/modules/settings/CardForm";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { useSettingForm } from "@/ui/modules/settings/useSettingForm";
import { FieldGrid } from "@/ui/records/FormSection";
import { fieldsFromDefaults } from "@/ui/records/fieldsFor";
import { NumberField, RecordField, TextField } from "@/ui/records/RecordFields";

const DEFAULT_RADIUS_METERS = 200;
const LOCATION_TIMEOUT_MS = 8000;

const locationFields = fieldsFromDefaults<OfficeLocation>({
  lat: 0,
  lng: 0,
  address: null,
  radiusMeters: DEFAULT_RADIUS_METERS,
});

const showLocationError = (title: string, body: string) =>
  useToastStore.getState().push({ title, body, tone: "danger" });

/** The office's coordinates, which decide whether a staff member punches in at the office or at home. */
export function OfficeLocationCard() {
  const { form, save, isSaving } = useSettingForm("office_location", locationFields, "Office location saved");
  const [isLocating, setIsLocating] = useState(false);

  function fillInCurrentLocation() {
    if (!navigator.geolocation) {
      return showLocationError("Location unavailable", "This device has no location service.");
    }
    setIsLocating(true);
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => {
        setIsLocating(false);
        form.set({ lat: coords.latitude, lng: coords.longitude });
      },
      () => {
        setIsLocating(false);
        showLocationError("Could not get current location", "Try again or enter it manually.");
      },
      { timeout: LOCATION_TIMEOUT_MS },
    );
  }

  function submit() {
    const { lat, lng } = form.values;
    if (lat !== 0 || lng !== 0) return save();
    showLocationError("Set a location first", 'Use "Use current location" or enter coordinates.');
  }

  return (
    <SettingsCard
      title="Office Location"
      subtitle="A punch within the radius reads as Office, beyond it as Home."
      icon={MapPin}
      hue="teal"
    >
      <CardForm
        variant="secondary"
        saveLabel="Save Location"
        onSave={submit}
        isSaving={isSaving}
        actions={
          <Button variant="ghost" disabled={isLocating} onClick={fillInCurrentLocation}>
            <Icon icon={LocateFixed} size={14} />
            {isLocating ? "Locating…" : "Use current location"}
          </Button>
        }
      >
        <div className="p-3.5">
          <FieldGrid>
            <NumberField form={form} name="lat" label="Latitude" step="any" mono />
            <NumberField form={form} name="lng" label="Longitude" step="any" mono />
            <TextField
              form={form}
              name="address"
              label="Address (optional label)"
              placeholder="e.g. 3rd Floor, Maple House"
            />
            <RecordField form={form} name="radiusMeters" label="Radius (meters)">
              {({ value, onChange }) => (
                <NumberInput
                  value={value}
                  min={1}
                  onValueChange={(meters) => onChange(meters || DEFAULT_RADIUS_METERS)}
                  // An emptied field gets the default radius. It is selected, so that the next input replaces it:
                  // otherwise typing 150 would result in 200150.
                  onInput={({ currentTarget: field }) =>
                    Number(field.value) || queueMicrotask(() => field.select())
                  }
                />
              )}
            </RecordField>
          </FieldGrid>
        </div>
      </CardForm>
    </SettingsCard>
  );
}
