const NAME_OF_THE_APP = /^Wyndlark (App|Chrome|Edge|Firefox|Safari|Web)( \((Android|iOS|Linux|Mac|Windows)\))?$/;

/** The app's own name for a device, or nothing: any other words would reach the account's owner as if the app said them. */
export function knownDeviceName(name: unknown): string {
  return typeof name === "string" && NAME_OF_THE_APP.test(name) ? name : "";
}
