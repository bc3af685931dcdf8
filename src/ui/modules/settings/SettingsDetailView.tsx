import { Settings } from "lucide-react";
import type { ComponentType } from "react";
import { EmptyState } from "@/ui/kit/EmptyState";
import { headingOf, type SettingsPageId } from "./pages";
import { SettingsFrame } from "./SettingsFrame";

/** What stands in the frame of each page. */
const CONTENTS: { [Page in SettingsPageId]?: ComponentType } = {};

export function SettingsDetailView({ page }: { page: string }) {
  const Content = CONTENTS[page as SettingsPageId];
  return (
    <SettingsFrame page={page}>{Content ? <Content /> : <NothingYet {...headingOf(page)} />}</SettingsFrame>
  );
}

const NothingYet = ({ title }: { title: string }) => (
  <EmptyState size="lg" icon={Settings} title={`${title} settings will appear here.`} />
);
