import {
  Building2,
  CalendarPlus,
  CircleCheck,
  FileCheck,
  IdCard,
  MapPin,
  ReceiptIndianRupee,
  Users,
} from "lucide-react";
import { useState } from "react";
import { ApiError } from "@/ui/data/api/ApiError";
import { Example } from "@/ui/gallery/Example";
import { Avatar } from "@/ui/kit/Avatar";
import { Badge } from "@/ui/kit/Badge";
import { Button } from "@/ui/kit/Button";
import { CopyButton } from "@/ui/kit/CopyButton";
import { BarList } from "@/ui/kit/charts/BarList";
import { ChartLine } from "@/ui/kit/charts/ChartLine";
import { ProgressRing } from "@/ui/kit/charts/ProgressRing";
import { DetailHeader } from "@/ui/kit/DetailHeader";
import { DetailRow } from "@/ui/kit/DetailRow";
import { EmptyState } from "@/ui/kit/EmptyState";
import { IconTile } from "@/ui/kit/IconTile";
import { InfoCard } from "@/ui/kit/InfoCard";
import { InfoRow } from "@/ui/kit/InfoRow";
import { PdfViewer } from "@/ui/kit/PdfViewer";
import { SectionCard } from "@/ui/kit/SectionCard";
import { StatCardStrip } from "@/ui/kit/StatCardStrip";
import { StatTile } from "@/ui/kit/StatTile";
import { StepMarker } from "@/ui/kit/StepMarker";
import { TwoLineCell } from "@/ui/kit/tables/TwoLineCell";
import { WebLink } from "@/ui/kit/WebLink";
import { QueryErrorState } from "@/ui/records/QueryErrorState";

const stats = [
  { label: "Total Clients", value: 112, icon: Users },
  { label: "Active", value: 104, icon: CircleCheck, tone: "success" as const },
  { label: "GST Registered", value: 87, icon: FileCheck, tone: "neutral" as const },
  { label: "Added this month", value: 6, icon: CalendarPlus, tone: "warning" as const },
];

const pdf = new TextEncoder().encode(`%PDF-1.7
1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj
2 0 obj << /Type /Pages /Kids [3 0 R] /Count 1 >> endobj
3 0 obj << /Type /Page /Parent 2 0 R /MediaBox [0 0 240 80] /Contents 4 0 R
  /Resources << /Font << /F1 << /Type /Font /Subtype /Type1 /BaseFont /Helvetica >> >> >> >> endobj
4 0 obj << /Length 45 >> stream
BT /F1 16 Tf 20 34 Td (Tax invoice 118) Tj ET
endstream endobj
trailer << /Root 1 0 R >>`);

export function CardsAndCharts() {
  const [filter, setFilter] = useState("Total Clients");
  return (
    <>
      <Example title="Detail header">
        <div className="w-full">
          <DetailHeader
            title="Aarohan Textiles Private Limited"
            chips={<Badge variant="success">Active</Badge>}
            leading={<Avatar initials="AA" size={56} />}
            meta={[
              { icon: Building2, hue: "blue", label: "Entity", value: "Private Limited Company" },
              { icon: ReceiptIndianRupee, hue: "purple", label: "GSTIN", value: "24AAKCA4821M1ZK" },
              { icon: IdCard, hue: "orange", label: "PAN", value: "" },
              {
                icon: MapPin,
                hue: "teal",
                label: "Location",
                value: "Plot 14, Pandesara GIDC, Surat, Gujarat",
              },
            ]}
            actions={
              <>
                <Button>Edit</Button>
                <Button variant="tinted">+ Add</Button>
              </>
            }
            onBack={() => {}}
            backLabel="Clients"
          />
        </div>
      </Example>
      <Example title="Statistic cards">
        <div className="w-full">
          <StatCardStrip
            items={stats.map((item) => ({
              ...item,
              active: item.label === filter,
              onClick: () => setFilter(item.label),
            }))}
          />
        </div>
        <div className="w-150">
          <StatCardStrip items={stats} />
        </div>
        <StatTile icon={Users} hue="teal" value="₹ 4,20,000" label="Billed this month" />
        <ProgressRing percent={33} />
        <ProgressRing percent={100} />
      </Example>
      <Example title="Cards">
        <InfoCard title="Business Info" icon={Building2} hue="blue" onEdit={() => {}} className="w-132">
          <InfoRow label="Business Name" value="Aarohan Textiles Private Limited" />
          <InfoRow label="Unique ID" value="CL-0027" mono />
          <InfoRow label="GST Status" value={<Badge variant="success">Active</Badge>} />
          <InfoRow label="PTRC Number" value="" />
          <InfoRow label="Dependants" value={0} />
        </InfoCard>
        <SectionCard
          icon={Users}
          hue="teal"
          title="Contacts"
          count={0}
          subtitle="People who work for this client"
          className="w-132"
          actions={
            <Button size="sm" variant="primary">
              + Add contact
            </Button>
          }
        >
          <EmptyState
            icon={Users}
            title="No contacts yet"
            description="Add the people you talk to, and let them into the client portal."
            action={<Button>Add the first one</Button>}
          />
        </SectionCard>
      </Example>
      <Example title="Empty lists and failed requests">
        <EmptyState icon={Building2} title="No client groups yet" size="lg" hue="purple" />
        <QueryErrorState noun="contacts" error={new ApiError("not_found", "Not found.")} onRetry={() => {}} />
        <QueryErrorState noun="recurring services" error={new Error("Anything else")} />
      </Example>
      <Example title="Tiles and cells">
        <IconTile icon={Users} hue="pink" />
        <IconTile icon={Users} hue="amber" size={56} />
        <IconTile icon={Users} hue="green" size={44} shape="circle" />
        <div className="w-52">
          <TwoLineCell initials="AA" primary="Aarohan Textiles Private Limited" secondary="CL-0027" />
        </div>
        <TwoLineCell initials="VD" primary="Vikram Desai" avatarShape="circle" />
      </Example>
      <Example title="Details in a narrow column">
        <dl className="grid w-66 gap-3">
          <DetailRow label="Username">
            aarohan_surat
            <CopyButton value="aarohan_surat" />
          </DetailRow>
          <DetailRow label="Link">
            <WebLink address="https://services.gst.gov.in" />
          </DetailRow>
          <DetailRow label="Remark">{undefined}</DetailRow>
        </dl>
      </Example>
      <Example title="Steps">
        <StepMarker index={1} done />
        <StepMarker index={2} active />
        <StepMarker index={3} />
      </Example>
      <Example title="Charts">
        <div className="w-100">
          <BarList
            bars={[
              { label: "GST", value: 128, fill: "bg-blue" },
              { label: "Audit", value: 42, fill: "bg-purple" },
              { label: "Professional Tax", value: 0, fill: "bg-teal" },
            ]}
          />
        </div>
        <svg width={240} height={96} role="img" aria-label="Four months, rising">
          <ChartLine
            points={[80, 56, 62, 16].map((y, index) => ({ x: 12 + index * 72, y }))}
            stroke="stroke-success"
            fill="fill-success"
            dotRadius={3.5}
          />
        </svg>
      </Example>
      <Example title="PDF">
        <PdfViewer data={pdf} />
      </Example>
    </>
  );
}
