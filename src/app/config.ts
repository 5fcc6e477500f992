interface AppConfig {
  /** Index into `homeserverList`. */
  defaultHomeserver: number;
  homeserverList: string[];
  /** The part after the colon in the deployment's user IDs. */
  serverName: string;
  webAppUrl: string;
  cliInstallUrl: string;
  /** Where the web app runs for everybody; all other builds are for trying things out. */
  productionHost?: string;
  /** Called by the homeserver, not by the app. Empty where nothing carries notifications to phones. */
  pushGatewayUrl: string;
  errorReportUrl: string;
  /** Aliases of rooms that are muted once when the user joins them. */
  startMuted: string[];
  chinaEntry?: string;
}

const PUSH_PATH = "/_matrix/push/v1/notify";

/** Fixed when the app is built; without a setting, everything is served from the page's own address. */
function buildConfig(settings: ImportMetaEnv, pageOrigin: string): AppConfig {
  const webAppUrl = settings.VITE_WEB_APP_URL || pageOrigin;
  const serverName = settings.VITE_SERVER_NAME || "localhost";
  return {
    defaultHomeserver: 0,
    homeserverList: [settings.VITE_HOMESERVER || pageOrigin],
    serverName,
    webAppUrl,
    cliInstallUrl: `${webAppUrl}/download/install.sh`,
    productionHost: settings.VITE_PRODUCTION_HOST || undefined,
    pushGatewayUrl: settings.VITE_PUSH_GATEWAY_URL || (settings.VITE_HOMESERVER ? "" : `${pageOrigin}${PUSH_PATH}`),
    errorReportUrl: `${webAppUrl}/api/client-errors`,
    startMuted: [`#feedback:${serverName}`],
    chinaEntry: settings.VITE_CHINA_ENTRY || undefined,
  };
}

export const APP_CONFIG: Readonly<AppConfig> = buildConfig(import.meta.env, globalThis.location?.origin ?? "");
