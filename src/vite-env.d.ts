/// <reference types="vite/client" />

interface ImportMetaEnv {
  /** The homeserver's host name or address. Empty: the page's own address. */
  readonly VITE_HOMESERVER?: string;
  readonly VITE_SERVER_NAME?: string;
  readonly VITE_WEB_APP_URL?: string;
  readonly VITE_PRODUCTION_HOST?: string;
  readonly VITE_PUSH_GATEWAY_URL?: string;
  readonly VITE_CHINA_ENTRY?: string;
  /** Filled in by the build itself. */
  readonly VITE_SOURCE_REVISION: string;
}
