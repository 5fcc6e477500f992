/*
 * Draws a device as a clickable row, and offers the inside of that row separately so that the
 * details dialog can show the same icon, name and time. DeviceRow hands the clicked device to
 * onOpen and gives the current device the large form. DeviceSummary passes the size on to
 * DeviceIcon, so icon and name grow together.
 */
import { ChevronRight, Laptop, Smartphone } from "lucide-react";
import { classNames } from "../../app/ui/classNames.ts";
import type { DeviceEntry } from "../../model/devices/deviceEntry.ts";
import { deviceKindOf, formatDeviceName } from "../../model/devices/deviceNames.ts";
import { formatDeviceLastActive } from "../../model/devices/lastActive.ts";
import { translate } from "../../text/translate.ts";

export function DeviceRow({ device, onOpen }: { device: DeviceEntry; onOpen(device: DeviceEntry): void }) {
  return (
    <button
      type="button"
      className={classNames("settings-row", device.isCurrent && "py-3")}
      onClick={() => onOpen(device)}
      data-testid={`device-${device.deviceId}`}
    >
      <DeviceSummary device={device} large={device.isCurrent} />
      <ChevronRight className="icon s16 chevron" aria-hidden />
    </button>
  );
}

/** The inside of a row: the device's icon, its name, and when it was used. */
export function DeviceSummary({ device, large }: { device: DeviceEntry; large: boolean }) {
  // The current device shows a dot and "this device" where the others show when they were last
  // active, so its lastSeenTs is not used here.
  return (
    <>
      <DeviceIcon device={device} large={large} />
      <span className="words">
        <span className={classNames("cut", large && "type-name")}>{formatDeviceName(device)}</span>
        <small>
          {device.isCurrent && <i className="mr-1.5 inline-block size-2 rounded-full bg-(--online)" />}
          {device.isCurrent ? translate("settings.devices.thisDevice") : formatDeviceLastActive(device.lastSeenTs)}
        </small>
      </span>
    </>
  );
}

function DeviceIcon({ device, large }: { device: DeviceEntry; large: boolean }) {
  // Anything deviceKindOf does not call a phone gets the laptop, so a kind without its own icon
  // still shows one. The icon is hidden from assistive technology, since the name beside it says
  // what matters.
  const Icon = deviceKindOf(device) === "phone" ? Smartphone : Laptop;
  if (!large) return <Icon className="icon" aria-hidden />;
  return (
    <span className="grid size-11 place-items-center rounded-card bg-accent-tint text-accent">
      <Icon className="icon s24" aria-hidden />
    </span>
  );
}
