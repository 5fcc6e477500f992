/*
 * Shows the building blocks of settings pages in three panels: rows and lone actions, a hero with
 * a form field and an error, and an empty state. Only the name field and the sound switch react,
 * through state held in SettingsSheet; other presses end in a shared empty handler. The theme
 * serves only to keep the field's id unique.
 */
import { Bell, Globe, Inbox, KeyRound, Monitor, ShieldCheck } from "lucide-react";
import { useState } from "react";
import { EmptyState } from "../EmptyState.tsx";
import { AlertText } from "../settings/AlertText.tsx";
import { LabeledInput } from "../settings/LabeledInput.tsx";
import { PanelHeader } from "../settings/PanelHeader.tsx";
import { SettingsHero } from "../settings/SettingsHero.tsx";
import { CardGroup, SectionCaption, SettingsFootnote, SettingsRow } from "../settings/SettingsRow.tsx";
import { StatusPill } from "../settings/StatusPill.tsx";
import { ToggleSwitch } from "../settings/ToggleSwitch.tsx";

/**
 * Handlers must be given even though they do nothing: SettingsRow becomes a button with a chevron
 * only when it has onClick, and PanelHeader leaves out its back and close buttons without theirs.
 */
const ignore = () => {};

/** What settings pages and other forms are made of. */
export function SettingsSheet({ theme }: { theme: string }) {
  // Kept per mounted sheet, so typing in the light copy leaves the dark one as it was.
  const [name, setName] = useState("Mara Lindqvist");
  // ToggleSwitch only reports the wanted value, so without this state the sample would never turn.
  const [sound, setSound] = useState(true);
  // Both themes are on one page, hence the ids "light-name" and "dark-name": with a shared id, the
  // second label would point at the first input. The row with value 0 shows that a zero is still
  // drawn.
  return (
    <div className="sheet-of-settings">
      <div className="specimen-panel">
        <PanelHeader title="A page with a way back" onBack={ignore} onClose={ignore} />
        <div className="page">
          <SectionCaption>Rows</SectionCaption>
          <CardGroup>
            <SettingsRow icon={Bell} label="Notifications" value="On" selected onClick={ignore} />
            <SettingsRow
              icon={KeyRound}
              label="Chat history"
              trailing={<StatusPill tone="warn">Not loaded</StatusPill>}
              onClick={ignore}
            />
            <SettingsRow icon={Globe} label="A link to another site" sub="Opens in a tab of its own" href="/" />
            <SettingsRow
              label="Sound"
              sub="Play a sound with each alert"
              trailing={<ToggleSwitch checked={sound} onChange={setSound} label="Sound" />}
            />
            <SettingsRow icon={Monitor} label="Disabled" onClick={ignore} disabled />
            <SettingsRow label="Nothing to press" value={0} />
          </CardGroup>
          <SettingsFootnote>A note on the rows above it.</SettingsFootnote>
          <SectionCaption>Lone actions</SectionCaption>
          <CardGroup>
            <SettingsRow label="Add a device" tone="accent" chevron={false} onClick={ignore} />
            <SettingsRow label="Sign out" tone="danger" chevron={false} onClick={ignore} />
          </CardGroup>
        </div>
      </div>
      <div className="specimen-panel">
        <PanelHeader title="A page without, and with a title that is far too long to fit on its line" />
        <div className="page">
          <SettingsHero
            icon={ShieldCheck}
            tone="ok"
            title="Your chats are backed up"
            description="New messages are added by themselves. Nobody but you can read them."
          />
          <div className="stack">
            <LabeledInput id={`${theme}-name`} label="Name" value={name} onChange={setName} />
            <AlertText>Couldn't save your name. Try again in a moment.</AlertText>
          </div>
        </div>
      </div>
      <div className="specimen-panel">
        <EmptyState
          icon={Inbox}
          title="No conversations yet"
          description="Start a conversation with a person or agent."
          action={{ label: "New chat", onClick: ignore }}
        />
      </div>
    </div>
  );
}
