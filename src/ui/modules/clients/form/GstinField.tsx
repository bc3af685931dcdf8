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

/** Removes spaces from a pasted GSTIN. Otherwise `maxLength` would cut off its last characters. */
function pasteWithoutSpaces(event: ClipboardEvent) {
  event.preventDefault();
  const text = event.clipboardData.getData("text").replace(/\s/g, "");
  // Only text that is inserted in this way can be undone with Ctrl+Z.
  document.execCommand("insertText", false, text);
}

interface GstinFieldProps {
  value: string;
  onChange: (gstin: string) => void;
  /** Called when the GSTIN is valid, and again with `details` when the GST database has returned them. */
  onVerified: (verified: VerifiedGstin) => void;
  error?: string;
}

export function GstinField({ value, onChange, onVerified, error }: GstinFieldProps) {
  const [checkResult, setCheckResult] = useState<GstinCheckResult>();
  const lookup = useMutation({ mutationFn: gstinHttpSource.lookup });
  const resultsElement = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: also scrolls to the details from the GST database
  useEffect(() => {
    if (checkResult) resultsElement.current?.scrollIntoView({ block: "nearest" });
  }, [checkResult, lookup.data]);

  function changeGstin(gstin: string) {
    onChange(gstin);
    setCheckResult(undefined);
    // Ignores the answer to a running request, which is about the old GSTIN.
    lookup.reset();
  }

  function verifyGstin() {
    const result = checkGstin(value);
    changeGstin(result.ok ? result.gstin : value);
    setCheckResult(result);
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
            onPaste={pasteWithoutSpaces}
            onChange={(event) => changeGstin(event.target.value)}
            onKeyDown={(event) => {
              if (event.key !== "Enter") return;
              event.preventDefault();
              verifyGstin();
            }}
          />
          <Button className="h-9" disabled={!value.trim() || lookup.isPending} onClick={verifyGstin}>
            {lookup.isPending ? "Checking…" : "Verify"}
          </Button>
        </div>
      </FormField>
      <div ref={resultsElement} role="status" className="flex flex-col gap-2 empty:hidden">
        {checkResult?.ok === false && (
          <ResultLine icon={CircleX} className="text-danger">
            {checkResult.reason}
          </ResultLine>
        )}
        {checkResult?.ok && !lookup.data && (
          <ResultLine icon={CircleCheck} className="text-success">
            Valid GSTIN · {checkResult.stateName} · PAN {checkResult.pan}
          </ResultLine>
        )}
        {lookup.error && (
          <ResultLine icon={Info} className="text-faint">
            {lookup.error.message || "Live GST details are not available right now."}
          </ResultLine>
        )}
        {checkResult?.ok && lookup.data && (
          <RegistrationDetails details={lookup.data} stateName={checkResult.stateName} />
        )}
      </div>
    </div>
  );
}

interface ResultLineProps {
  icon: typeof Info;
  className: string;
  children: ReactNode;
}

const ResultLine = ({ icon, className, children }: ResultLineProps) => (
  <p className={cn("flex items-center gap-1.5 text-small", className)}>
    <Icon icon={icon} size={14} />
    <span>{children}</span>
  </p>
);

function RegistrationDetails({ details, stateName }: { details: GstinDetails; stateName: string }) {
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
