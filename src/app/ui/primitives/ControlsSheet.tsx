import {
  CircleExclamationPoint,
  ListTodo,
  LoaderCircle,
  MessagesSquare,
  Monitor,
  Moon,
  Plus,
  Search,
  Sun,
  Wifi,
  WifiOff,
  X,
} from "lucide-react";
import { ActionButton } from "../ActionButton.tsx";
import { IconButton } from "../IconButton.tsx";
import { SettingsButton } from "../settings/SettingsButton.tsx";
import { ToggleSwitch } from "../settings/ToggleSwitch.tsx";
import { FieldSpecimens } from "./FieldSpecimens.tsx";
import { MarkSpecimens } from "./MarkSpecimens.tsx";
import { Specimen } from "./Specimen.tsx";

const TONES = [
  { name: "Primary", tone: "primary", label: "Save" },
  { name: "Secondary", tone: "secondary", label: "Cancel" },
  { name: "Danger", tone: "danger", label: "Delete" },
  { name: "Quiet danger", tone: "danger-quiet", label: "Delete" },
] as const;

const ignore = () => {};

/** Buttons, fields and marks. */
export function ControlsSheet({ theme }: { theme: string }) {
  return (
    <div className="sheet-of-controls">
      <div className="stack">
        <Specimen caption="Compact buttons">
          <div className="state-row heads">
            <span />
            <i>Rest</i>
            <i>Hover</i>
            <i>Focus</i>
            <i>Busy</i>
            <i>Disabled</i>
          </div>
          {TONES.map(({ name, tone, label }) => (
            <div key={name} className="state-row">
              <span>{name}</span>
              <ActionButton tone={tone}>{label}</ActionButton>
              <ActionButton tone={tone} className="is-hover">
                {label}
              </ActionButton>
              <ActionButton tone={tone} className="is-focus">
                {label}
              </ActionButton>
              <ActionButton tone={tone} busy>
                {label}
              </ActionButton>
              <ActionButton tone={tone} disabled>
                {label}
              </ActionButton>
            </div>
          ))}
        </Specimen>
        <Specimen caption="Full-size buttons">
          <div className="two">
            <SettingsButton>Create group</SettingsButton>
            <SettingsButton tone="secondary">Send a test alert</SettingsButton>
            <SettingsButton tone="danger">Sign out</SettingsButton>
            <SettingsButton tone="danger-soft">Sign out this device</SettingsButton>
            <SettingsButton busy>Creating…</SettingsButton>
            <SettingsButton tone="secondary" disabled>
              Disabled
            </SettingsButton>
          </div>
        </Specimen>
        <Specimen caption="Switches and segments">
          <div className="flow">
            <ToggleSwitch checked onChange={ignore} label="On" />
            <ToggleSwitch checked={false} onChange={ignore} label="Off" />
            <ToggleSwitch checked disabled onChange={ignore} label="On, disabled" />
            <ToggleSwitch checked={false} disabled onChange={ignore} label="Off, disabled" />
            <span className="segments" role="radiogroup" aria-label="Theme">
              {[Monitor, Sun, Moon].map((Icon, index) => (
                <button
                  key={Icon.displayName}
                  type="button"
                  role="radio"
                  aria-checked={index === 0}
                  aria-label={Icon.displayName}
                >
                  <Icon className="icon s16" aria-hidden />
                </button>
              ))}
            </span>
          </div>
        </Specimen>
        <Specimen caption="Icon buttons">
          <div className="flow">
            <IconButton icon={Search} label="Rest" />
            <IconButton icon={Search} label="Hover" className="is-hover" />
            <IconButton icon={MessagesSquare} label="Pressed" aria-pressed />
            <IconButton icon={MessagesSquare} label="With a count">
              <span className="count" role="img" aria-label="2 unread messages">
                2
              </span>
            </IconButton>
            <IconButton icon={ListTodo} label="With a mark">
              <i className="attention" role="img" aria-label="Wants a look" />
            </IconButton>
            <IconButton icon={Plus} label="Accent" className="accent" />
            <IconButton icon={X} label="Focus" className="is-focus" />
          </div>
        </Specimen>
        <Specimen caption="Connection">
          <div className="flow">
            <span className="network offline">
              <WifiOff className="icon s14" aria-hidden />
              No connection
            </span>
            <span className="network">
              <LoaderCircle className="icon s14 spin" aria-hidden />
              Reconnecting…
            </span>
            <span className="network online">
              <Wifi className="icon s14" aria-hidden />
              Connected
            </span>
          </div>
        </Specimen>
      </div>
      <div className="stack">
        <FieldSpecimens idPrefix={theme} />
      </div>
      <div className="stack">
        <MarkSpecimens />
        <Specimen caption="Ticks and choices">
          <div className="ticks">
            {[
              { label: "Saved", type: "checkbox", checked: true },
              { label: "Not yet", type: "checkbox", checked: false },
              { label: "Send", type: "radio", checked: true },
              { label: "New line", type: "radio", checked: false },
            ].map(({ label, type, checked }) => (
              <label key={label} className="tick-label">
                <input type={type} className="tick" name={`${theme}-${type}`} defaultChecked={checked} />
                {label}
              </label>
            ))}
          </div>
        </Specimen>
        <Specimen caption="Alert">
          <div className="alert">
            <CircleExclamationPoint className="icon s16" aria-hidden />
            <p>
              <b>You were signed out</b>
              This session was ended on another device or by the server. Sign in again to continue.
            </p>
          </div>
        </Specimen>
      </div>
    </div>
  );
}
