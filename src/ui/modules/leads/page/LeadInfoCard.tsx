import {
  Building2,
  Calendar,
  IndianRupee,
  type LucideIcon,
  Mail,
  MapPin,
  Phone,
  ReceiptIndianRupee,
  User,
  UserCheck,
} from "lucide-react";
import type { ReactNode } from "react";
import type { Lead } from "@/contract/leads";
import { useMemberName } from "@/ui/data/team";
import { formatDateOnly } from "@/ui/kit/dates";
import { Icon } from "@/ui/kit/Icon";
import { formatAmount } from "@/ui/kit/numbers";
import { formatMobile } from "@/ui/kit/text";
import { LeadScoreCard } from "./LeadScoreCard";
import { SidebarCard } from "./SidebarCard";

/** The lead's details and score. */
export const LeadInfoCard = ({ lead }: { lead: Lead }) => (
  <div className="grid grid-cols-2 grid-rows-[auto_auto_1fr] gap-px overflow-y-auto rounded-card border border-faint bg-card shadow-card max-[1279px]:auto-rows-auto max-[1279px]:grid-cols-1 max-[1279px]:grid-rows-none">
    <LeadScoreCard lead={lead} />
    <BusinessInfo lead={lead} />
    <SidebarCard title="Deal" icon={IndianRupee} hue="green">
      {lead.dealValue ? (
        <p className="font-mono font-semibold text-[20px] text-primary leading-6 tracking-[-0.04em]">
          {formatAmount(lead.dealValue)}
        </p>
      ) : (
        <p className="text-subtle">No deal value</p>
      )}
      <p>{lead.dealType}</p>
    </SidebarCard>
    <SidebarCard title="GST Details" icon={ReceiptIndianRupee} hue="purple">
      <p className="font-mono text-small">{lead.gstin || "—"}</p>
    </SidebarCard>
    <SidebarCard title="Assignee" icon={UserCheck} hue="orange">
      <Assignee userId={lead.assignedTo} />
    </SidebarCard>
    <SidebarCard title="Address" icon={MapPin} hue="teal">
      <p>
        {[lead.addressLine1, lead.addressLine2, lead.city, lead.state, lead.pincode]
          .filter(Boolean)
          .join(", ") || "—"}
      </p>
      <p>{lead.country}</p>
    </SidebarCard>
  </div>
);

function Assignee({ userId }: { userId?: string }) {
  const name = useMemberName(userId);
  return <p>{userId ? name : "System"}</p>;
}

const BusinessInfo = ({ lead }: { lead: Lead }) => (
  <SidebarCard title="Business Info" icon={Building2} hue="blue">
    <p className="font-semibold text-primary">{lead.businessName || "—"}</p>
    <p>{lead.businessEntity}</p>
    <ul className="mt-2 mb-3">
      <IconRow icon={User}>{lead.contactPersonName}</IconRow>
      <IconRow icon={Phone}>
        <span className="font-mono text-small">{lead.mobile ? formatMobile(lead.mobile) : "N/A"}</span>
      </IconRow>
      <IconRow icon={Mail}>{lead.email || "—"}</IconRow>
      <IconRow icon={Calendar}>{formatDateOnly(lead.createdAt)}</IconRow>
    </ul>
    <p className="font-semibold text-micro text-subtle tracking-[0.06em]">SOURCE</p>
    <p>{lead.source || "—"}</p>
  </SidebarCard>
);

const IconRow = ({ icon, children }: { icon: LucideIcon; children: ReactNode }) => (
  <li className="flex items-center gap-2.5 leading-6.5">
    <Icon icon={icon} size={14} color="faint" />
    <span className="truncate">{children}</span>
  </li>
);
