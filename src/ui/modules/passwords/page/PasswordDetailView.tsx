import { Building2, Link, Lock, TriangleAlert, User } from "lucide-react";
import type { ClientPassword } from "@/contract/clientPasswords";
import { useClientPasswords, usePasswordDetail, useRevealClientPassword } from "@/ui/data/clientPasswords";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { CopyButton } from "@/ui/kit/CopyButton";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { DetailRow } from "@/ui/kit/DetailRow";
import { ComingSoonFields } from "@/ui/kit/fields/ComingSoonFields";
import { Icon } from "@/ui/kit/Icon";
import { IconTile } from "@/ui/kit/IconTile";
import { MoreMenu } from "@/ui/kit/overlays/MoreMenu";
import { codeColumn, textColumn } from "@/ui/kit/tables/columns";
import { isWebAddress, WebLink } from "@/ui/kit/WebLink";
import { LinkStatusBadge } from "@/ui/modules/passwords/LinkStatusBadge";
import { openPassword } from "@/ui/modules/passwords/openPassword";
import { useBack } from "@/ui/navigation/useBack";
import { useTabTitle } from "@/ui/navigation/useTabTitle";
import { LoadedRecord } from "@/ui/records/OpenRecord";
import { RecordDetailPage } from "@/ui/records/RecordDetailPage";
import { StoredPassword } from "@/ui/records/StoredPassword";

const OTHERS_COLUMNS = [
  codeColumn<ClientPassword>("Username", ({ username }) => username, { width: 150 }),
  textColumn<ClientPassword>("Link", ({ link }) => link, { width: 190 }),
  textColumn<ClientPassword>("Remark", ({ remark }) => remark, { width: 150 }),
];

/** The page of a client's login for a portal. */
export function PasswordDetailView({ passwordId }: { passwordId: string }) {
  const query = usePasswordDetail(passwordId);
  return (
    <LoadedRecord query={query} noun="password">
      {(password) => <PasswordPage password={password} />}
    </LoadedRecord>
  );
}

function PasswordPage({ password }: { password: ClientPassword }) {
  const { id, clientId, clientName, masterName, masterIsDefault, link, linkStatus, username } = password;
  useTabTitle(masterName);
  const { goBack, label } = useBack();
  const clientPasswords = useClientPasswords(clientId).data ?? [password];
  const revealPassword = useRevealClientPassword();

  return (
    <>
      <DetailHeader
        title={masterName}
        onBack={goBack}
        backLabel={label}
        leading={<IconTile icon={Lock} hue="red" size={56} />}
        chips={
          <>
            <LinkStatusBadge status={linkStatus} />
            {!masterIsDefault && <Badge variant="warning">Not default master</Badge>}
          </>
        }
        meta={[
          { icon: Building2, hue: "blue", label: "Client", value: clientName },
          { icon: User, hue: "purple", label: "Username", value: username },
          { icon: Link, hue: "teal", label: "Link", value: link },
        ]}
        actions={
          <ComingSoonFields>
            <MoreMenu label="More">{null}</MoreMenu>
          </ComingSoonFields>
        }
      />
      <RecordDetailPage
        entityType="clientPassword"
        id={id}
        detailsTitle="Credential Info"
        notice={
          !masterIsDefault && (
            <p className="mx-4 mb-3 flex items-center gap-2 rounded-control bg-warning-tint px-3 py-2 text-small text-warning">
              <Icon icon={TriangleAlert} size={14} />
              Not linked to a default master
            </p>
          )
        }
        details={
          <>
            <DetailRow label="Client">{clientName}</DetailRow>
            <DetailRow label="Master Name">{masterName}</DetailRow>
            <DetailRow label="Link">
              {link && (
                <>
                  <WebLink address={link} />
                  {isWebAddress(link) && (
                    <Button size="sm" className="ml-1" onClick={() => window.open(link)}>
                      ↗ Launch
                    </Button>
                  )}
                </>
              )}
            </DetailRow>
            <DetailRow label="Username">
              <span className="mr-1 truncate font-mono">{username}</span>
              <CopyButton value={username} aria-label="Copy username" />
            </DetailRow>
            <DetailRow label="Password">
              <StoredPassword record={password} reveal={revealPassword} />
            </DetailRow>
            <DetailRow label="Remark">{password.remark}</DetailRow>
          </>
        }
        otherRecordsTitle={`All Passwords — ${clientName}`}
        records={clientPasswords}
        nameHeader="Master Name"
        getName={(other) => other.masterName}
        columns={OTHERS_COLUMNS}
        onOpen={openPassword}
      />
    </>
  );
}
