/*
 * Sorts the account's devices into the current one, recent, unknown and unused ones, and lists
 * each group under its own caption. The tests from deviceEntry decide the group, and filtering
 * keeps the order in which the devices came. A click on a row goes up through onOpen, and the
 * button at the end hands the whole unused group to onSignOut. The only state here is whether the
 * recent group is unfolded.
 */
import { type ReactNode, useState } from "react";
import { SettingsButton } from "../../app/ui/settings/SettingsButton.tsx";
import { CardGroup, SectionCaption, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import {
  type DeviceEntry,
  isNeverSeenDevice,
  isRemovableDevice,
  isStaleDevice,
} from "../../model/devices/deviceEntry.ts";
import { translate } from "../../text/translate.ts";
import { DeviceRow } from "./DeviceRow.tsx";

/**
 * How many recent devices show while the group is folded; the other groups are shown in full.
 */
const RECENT_DEVICES_SHOWN = 3;

interface DeviceGroupsProps {
  devices: DeviceEntry[];
  onOpen(device: DeviceEntry): void;
  onSignOut(devices: DeviceEntry[]): void;
}

/** This device, and the others by when they were last used. */
export function DeviceGroups({ devices, onOpen, onSignOut }: DeviceGroupsProps) {
  const [expanded, setExpanded] = useState(false);
  const current = devices.filter((device) => device.isCurrent);
  const recent = devices.filter((device) => !device.isCurrent && !isRemovableDevice(device));
  const unknown = devices.filter(isNeverSeenDevice);
  const unused = devices.filter(isStaleDevice);
  // Zero or negative when all recent devices fit: 5 devices give 2 and a "show more" row, 3 give 0
  // and 1 gives -2, both without the row.
  const more = recent.length - RECENT_DEVICES_SHOWN;
  const rows = (group: DeviceEntry[]) =>
    group.map((device) => <DeviceRow key={device.deviceId} device={device} onOpen={onOpen} />);

  // The recent caption counts the whole group even while only three rows show. The sign-out button
  // covers the unused devices alone; unknown ones are not passed along with them.
  return (
    <>
      {current.length > 0 && <CardGroup>{rows(current)}</CardGroup>}
      <Section caption="recentSection" number={recent.length}>
        {rows(expanded ? recent : recent.slice(0, RECENT_DEVICES_SHOWN))}
        {more > 0 && (
          <SettingsRow
            label={translate(`settings.devices.${expanded ? "showFewer" : "showMore"}`, { number: more })}
            tone="accent"
            chevron={false}
            onClick={() => setExpanded(!expanded)}
          />
        )}
      </Section>
      <Section caption="unknownSection" number={unknown.length}>
        {rows(unknown)}
      </Section>
      <Section caption="unusedSection" number={unused.length}>
        {rows(unused)}
      </Section>
      {unused.length > 0 && (
        <SettingsButton tone="danger-soft" onClick={() => onSignOut(unused)}>
          {translate("settings.devices.signOutUnused", { count: unused.length })}
        </SettingsButton>
      )}
    </>
  );
}

interface SectionProps {
  caption: "recentSection" | "unknownSection" | "unusedSection";
  number: number;
  children: ReactNode;
}

function Section({ caption, number, children }: SectionProps) {
  // An empty group leaves out its caption too, not just its rows.
  if (number === 0) return null;
  return (
    <div className="pt-1.5">
      <SectionCaption>{translate(`settings.devices.${caption}`, { number })}</SectionCaption>
      <CardGroup>{children}</CardGroup>
    </div>
  );
}
