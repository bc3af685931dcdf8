import { useMutation } from "@tanstack/react-query";
import { CircleCheck, CircleX, Info } from "lucide-react";
import { type ClipboardEvent, type ReactNode, useEffect, useRef, useState } from "react";
import type { GstinDetails } from "@/contract/gstin";
import {
  checkGstin,
  entityFromConstitution,
  type GstinCheckResult,
  type VerifiedGstin,
} from "@/rules/clients/gstin";
import { gstinHttpSource } from "@/ui/data/gstin";
import { Button } from "@/ui/kit/Button";
import { cn } from "@/ui/kit/cn";
import { formatDateTime } from "@/ui/kit/dates";
import { FormField } from "@/ui/kit/fields/FormField";
import { Input } from "@/ui/kit/fields/Input";
import { Icon } from "@/ui/kit/Icon";
import { GstStatusBadge } from "@/ui/modules/clients/StatusBadges";

/** Copied numbers come with blanks, which would push the last characters out. */
function pasteWithoutBlanks(event: ClipboardEvent) {
  event.preventDefault();
  const text = event.clipboardData.getData("text").replace(/\s/g, "");
  // The one way that the user can undo.
  document.execCommand("insertText", false, text);
}

interface GstinFieldProps {
  value: string;
  onChange: (gstin: string) => void;
  /** Called as soon as the number proves to be valid, and again with `details` when the GST database has answered. */
  onVerified: (verified: VerifiedGstin) => void;
  /** Why it was refused. */
  error?: string;
}

export function GstinField({ value, onChange, onVerified, error }: GstinFieldProps) {
  const [check, setCheck] = useState<GstinCheckResult>();
  const lookup = useMutation({ mutationFn: gstinHttpSource.lookup });
  const answer = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what the GST database answers may lie out of sight too
  useEffect(() => {
    if (check) answer.current?.scrollIntoView({ block: "nearest" });
  }, [check, lookup.data]);

  function change(gstin: string) {
    onChange(gstin);
    setCheck(undefined);
    // An answer that is still to come would be about the old number: it is dropped.
    lookup.reset();
  }

  function verify() {
    const result = checkGstin(value);
    change(result.ok ? result.gstin : value);
    setCheck(result);
    if (!result.ok) return;
    onVerified(result);
    lookup.mutate(result.gstin, {
      onSuccess: (details) =>
        onVerified({
          ...result,
          details,
          entityHint: entityFromConstitution(details.constitution) ?? result.entityHint,
        }),
    });
  }

  return (
    <div className="flex flex-col gap-2">
      <FormField label="GSTIN" error={error}>
        <div className="flex gap-2">
          <Input
            mono
            capitals
            value={value}
            maxLength={15}
            placeholder="22AAAAA0000A1Z5"
            onPaste={pasteWithoutBlanks}
            onChange={(event) => change(event.target.value)}
            onKeyDown={(event) => {
              if (event.key !== "Enter") return;
              event.preventDefault();
              verify();
            }}
          />
          <Button className="h-9" disabled={!value.trim() || lookup.isPending} onClick={verify}>
            {lookup.isPending ? "Checking…" : "Verify"}
          </Button>
        </div>
      </FormField>
      <div ref={answer} role="status" className="flex flex-col gap-2 empty:hidden">
        {check?.ok === false && (
          <Line icon={CircleX} className="text-danger">
            {check.reason}
          </Line>
        )}
        {check?.ok && !lookup.data && (
          <Line icon={CircleCheck} className="text-success">
            Valid GSTIN · {check.stateName} · PAN {check.pan}
          </Line>
        )}
        {lookup.error && (
          <Line icon={Info} className="text-faint">
            {lookup.error.message || "Live GST details are not available right now."}
          </Line>
        )}
        {check?.ok && lookup.data && <Registration details={lookup.data} stateName={check.stateName} />}
      </div>
    </div>
  );
}

interface LineProps {
  icon: typeof Info;
  className: string;
  children: ReactNode;
}

const Line = ({ icon, className, children }: LineProps) => (
  <p className={cn("flex items-center gap-1.5 text-small", className)}>
    <Icon icon={icon} size={14} />
    <span>{children}</span>
  </p>
);

function Registration({ details, stateName }: { details: GstinDetails; stateName: string }) {
  const { status, registrationDate, legalName, tradeName, constitution, fetchedAt } = details;
  return (
    <dl className="grid grid-cols-2 gap-x-4 gap-y-1.5 rounded-control border border-faint bg-tint p-3 text-small">
      <Detail label="Status">
        <GstStatusBadge status={status} />
      </Detail>
      <Detail label="Registered on">{registrationDate}</Detail>
      <Detail label="Legal name" isWide>
        {legalName}
      </Detail>
      {tradeName && tradeName !== legalName && (
        <Detail label="Trade name" isWide>
          {tradeName}
        </Detail>
      )}
      <Detail label="Type">{constitution}</Detail>
      <Detail label="State">{stateName}</Detail>
      <Detail label="Checked" isWide>
        {formatDateTime(fetchedAt)}
      </Detail>
    </dl>
  );
}

const Detail = ({ label, isWide, children }: { label: string; isWide?: boolean; children: ReactNode }) => (
  <div className={cn("flex min-w-0 gap-1", isWide && "col-span-2")}>
    <dt className="shrink-0 text-subtle">{label}:</dt>
    <dd className="min-w-0 font-medium text-primary wrap-anywhere">{children || "—"}</dd>
  </div>
);
