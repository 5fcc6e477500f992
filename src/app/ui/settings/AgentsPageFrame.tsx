import type { ReactNode } from "react";
import { useIsMobileLayout } from "../useIsMobileLayout.ts";
import { PanelHeader } from "./PanelHeader.tsx";
import { SettingsPageShell } from "./SettingsPageShell.tsx";

interface AgentsPageFrameProps {
  title?: string;
  /** Only where a wide window shows another heading than a phone's head. */
  wideTitle?: string;
  /** Where the way back leads. */
  back: string;
  onBack(): void;
  /** In a phone's head. */
  trailing?: ReactNode;
  /** Stays at the foot of a phone's screen. */
  phoneFoot?: ReactNode;
  testId?: string;
  children?: ReactNode;
}

/** A page of an agent or a team, on phones with a head and perhaps a foot that stay while it scrolls. */
export function AgentsPageFrame({
  title,
  wideTitle = title,
  back,
  onBack,
  trailing,
  phoneFoot,
  testId,
  children,
}: AgentsPageFrameProps) {
  const phone = useIsMobileLayout();
  return (
    <main className="settings-pages agents-page h-full" data-testid={testId}>
      {phone && <PanelHeader title={title} onBack={onBack} trailing={trailing} />}
      <div className="min-h-0 flex-1 overflow-y-auto">
        <SettingsPageShell title={wideTitle} back={back} onBack={onBack} phoneClassName="mx-auto max-w-130 p-5">
          {children}
        </SettingsPageShell>
      </div>
      {phone && phoneFoot && <footer className="phone-foot">{phoneFoot}</footer>}
    </main>
  );
}
