import { Bell } from "lucide-react";
import { type NotificationPrefs, SETTING_DEFAULTS } from "@/contract/constants/settings";
import { useSettingQuery } from "@/ui/data/settings";
import { Button } from "@/ui/kit/Button";
import { Checkbox } from "@/ui/kit/fields/Checkbox";
import { SettingsCard } from "@/ui/modules/settings/SettingsCard";
import { useSettingForm } from "@/ui/modules/settings/useSettingForm";
import { fieldsFromDefaults } from "@/ui/records/fieldsFor";
import { QueryState } from "@/ui/records/QueryState";

const COLUMNS = ["Email", "In-app Chat", "Admin", "User", "Client"] as const;
/** In each row, only the notification in the `live` column is implemented and can be switched on or off. */
const ROWS: { label: string; live: (typeof COLUMNS)[number]; field: keyof NotificationPrefs }[] = [
  { label: "Task Notifications", live: "Email", field: "taskEmailEnabled" },
  { label: "Reimbursement", live: "User", field: "reimbursementToUser" },
  { label: "Leave", live: "User", field: "leaveToUser" },
  { label: "DSC & License Notifications", live: "User", field: "dscLicenseToUser" },
  { label: "Invoice Reminder Notifications", live: "User", field: "invoiceReminderToUser" },
  { label: "Daily Digest", live: "User", field: "dailyDigestToUser" },
];

const prefsFields = fieldsFromDefaults(SETTING_DEFAULTS.notification_chat);

export const NotificationsView = () => (
  <QueryState query={useSettingQuery("notification_chat")} noun="notifications">
    <NotificationsCard />
  </QueryState>
);

function NotificationsCard() {
  const { form, save, isSaving } = useSettingForm(
    "notification_chat",
    prefsFields,
    "Notification preferences saved",
  );
  return (
    <SettingsCard
      title="Notifications"
      subtitle="Only the highlighted cells are backed by real sending logic today — everything else is shown for reference and stays disabled until that notification type is actually implemented."
      icon={Bell}
      hue="amber"
      actions={
        <Button variant="primary" disabled={isSaving} onClick={() => save()}>
          {isSaving ? "Saving…" : "Save"}
        </Button>
      }
    >
      <section
        aria-label="Notifications"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it sideways
        tabIndex={0}
        className="overflow-x-auto -outline-offset-2"
      >
        <table className="w-full min-w-160 table-fixed border-separate border-spacing-0">
          <thead className="bg-tint text-[11.5px] text-subtle *:*:h-8 *:*:border-faint *:*:border-b *:*:font-semibold">
            <tr>
              <th rowSpan={2} className="w-56 pl-3.5 text-left">
                Type
              </th>
              <th colSpan={2} className="border-l">
                Communication Channels
              </th>
              <th colSpan={3} className="border-l">
                Recipients
              </th>
            </tr>
            <tr>
              {COLUMNS.map((column) => (
                <th
                  key={column}
                  className={column === "Email" || column === "Admin" ? "border-l" : undefined}
                >
                  {column}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {ROWS.map(({ label, live, field }) => (
              <tr
                key={field}
                className="*:h-10 *:border-faintest *:border-b last:[&>:is(td,th)]:border-b-0 hover:bg-tint *:[td]:text-center"
              >
                <th scope="row" className="truncate pl-3.5 text-left font-medium text-primary">
                  {label}
                </th>
                {COLUMNS.map((column) => (
                  <td key={column} className="*:[button]:mx-auto">
                    {column === live ? (
                      <Checkbox
                        aria-label={`${label}: ${column}`}
                        checked={form.values[field]}
                        onCheckedChange={(isOn) => form.set({ [field]: isOn })}
                      />
                    ) : (
                      <Checkbox
                        aria-label="Not available yet"
                        disabled
                        checked={false}
                        onCheckedChange={() => {}}
                      />
                    )}
                  </td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </section>
    </SettingsCard>
  );
}
