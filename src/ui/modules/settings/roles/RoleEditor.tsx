import { FileText, ShieldCheck } from "lucide-react";
import { use } from "react";
import { roleGrantScopes } from "@/contract/constants/roles";
import type { Role } from "@/contract/roles";
import { listGrants } from "@/rules/team/permissionOverrides";
import { useCreateRole, useUpdateRole } from "@/ui/data/roles";
import { Button } from "@/ui/kit/Button";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { IconTile } from "@/ui/kit/IconTile";
import { ScreenBody } from "@/ui/kit/ScreenBody";
import { SectionCard } from "@/ui/kit/SectionCard";
import { ChipButton } from "@/ui/modules/settings/ChipButton";
import { openModule } from "@/ui/navigation/shellStore";
import { FieldGrid } from "@/ui/records/FormSection";
import { goBackFromForm } from "@/ui/records/goBackFromForm";
import { OpenRecordContext, UnavailableRecordNote } from "@/ui/records/OpenRecord";
import { SelectField, TextField } from "@/ui/records/RecordFields";
import { usePageForm } from "@/ui/records/useRecordForm";
import { useSaving } from "@/ui/records/useSaving";
import { RolePermissions } from "./RolePermissions";
import { roleFields, textFields, toRoleFormFields, toRoleGrants } from "./roleForm";

const SCOPE_LABELS = { all: "All records", team: "Team's records", own: "Own records only" };
const SCOPES = roleGrantScopes.map((value) => ({ value, label: SCOPE_LABELS[value] }));

interface RoleEditorProps {
  /** The role to edit. Without it, the editor adds a new one. */
  role?: Role;
  onClose: () => void;
}

export function RoleEditor({ role, onClose }: RoleEditorProps) {
  const create = useCreateRole().mutateAsync;
  const update = useUpdateRole().mutateAsync;
  const { unavailableReason } = use(OpenRecordContext);
  const form = usePageForm(roleFields, role && toRoleFormFields({ ...role, grants: listGrants(role) }));
  const { values } = form;
  const { save, isSaving } = useSaving(
    () => {
      if (!role) return create({ ...form.filledValues(textFields), grants: toRoleGrants(values) });
      return form.update(
        ({ madeOf, ...changes }, { before: { grants }, values }) =>
          update({ id: role.id, ...changes, grants: toRoleGrants(values), madeOf: { ...madeOf, grants } }),
        toRoleFormFields,
      );
    },
    {
      successMessage: ({ name }) =>
        role ? "Role updated" : { title: "Role created", body: `${name} is ready to assign.` },
      errorTitle: role ? "Could not update role" : "Could not create role",
      form,
      close: onClose,
    },
  );

  const goBack = () => goBackFromForm(onClose);
  return (
    <>
      <DetailHeader
        title={role ? `Edit Role · ${role.name}` : "Add Role"}
        subtitle={
          unavailableReason ? (
            <UnavailableRecordNote reason={unavailableReason} />
          ) : (
            "Name the role and choose what it can see and do"
          )
        }
        chips={
          <>
            <ChipButton onClick={() => openModule("settings")}>Settings</ChipButton>
            <ChipButton onClick={goBack}>Roles</ChipButton>
          </>
        }
        leading={<IconTile icon={ShieldCheck} hue="purple" size={48} />}
        onBack={goBack}
        backLabel="Roles"
        actions={
          <>
            <Button onClick={onClose}>Cancel</Button>
            <Button
              variant="primary"
              disabled={isSaving || !!unavailableReason}
              onClick={() => (!role && form.hasMissingFields({ name: "Role name" })) || save()}
            >
              {isSaving ? "Saving…" : role ? "Save Changes" : "Save Role"}
            </Button>
          </>
        }
      />
      <ScreenBody>
        <SectionCard
          title="Role Details"
          icon={FileText}
          hue="blue"
          className="shrink-0 min-[1360px]:grid min-[1360px]:grid-cols-[200px_1fr]"
        >
          <div className="px-4 pt-1 pb-3 min-[1360px]:pt-3 min-[1360px]:pl-0">
            <FieldGrid columns={3}>
              <TextField
                form={form}
                name="name"
                label="Role Name"
                placeholder="Role Name"
                required={!role}
                disabled={role?.isSystem}
                hint={
                  role?.isSystem
                    ? "Default roles can't be renamed — only their permissions can be edited."
                    : undefined
                }
              />
              <TextField form={form} name="description" label="Description" placeholder="Description" />
              <SelectField
                form={form}
                name="scope"
                label="Record Scope"
                hint="Applies to every checked permission below."
                options={SCOPES}
              />
            </FieldGrid>
          </div>
        </SectionCard>
        <RolePermissions granted={values.granted} onChange={(granted) => form.set({ granted })} />
      </ScreenBody>
    </>
  );
}
