import { version } from "../../package.json";

export const APP_VERSION = version;

/** The short revision of the sources that the build was made from. */
const SOURCE_REVISION: string = import.meta.env.VITE_SOURCE_REVISION;

export const VERSION_TEXT = `${APP_VERSION} ${SOURCE_REVISION}`;
