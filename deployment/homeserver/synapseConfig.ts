import { join } from "node:path";
import { LINK_PREVIEW_SETTINGS } from "./linkPreviews.ts";
import { NEWCOMERS_CLASS } from "./newcomersModule.ts";
import type { HomeserverSettings } from "./settings.ts";
import { WRONG_PASSWORDS_CLASS, WRONG_PASSWORDS_LIMIT } from "./wrongPasswords.ts";

const SERVER_NAME = "localhost";
export const userIdOf = (username: string) => `@${username}:${SERVER_NAME}`;

/** The account that speaks for the deployment: it owns the system rooms and may use the admin interface. */
export const SYSTEM_USER = userIdOf("wyndlark-system");

/** In the data folder, where no other user of the machine gets. */
export const SOCKET_NAME = "homeserver.sock";

/** One file per name. Synapse reads YAML, and JSON is that. */
export function synapseConfig(
  folder: string,
  publicOrigin: string,
  secret: (purpose: string) => Buffer,
  settings: HomeserverSettings,
): Record<string, unknown> {
  const signUp = settings.signUp ?? "open";
  return {
    "homeserver.json": {
      server_name: SERVER_NAME,
      public_baseurl: `${publicOrigin}/`,
      report_stats: false,
      listeners: [
        // Named from the folder that it runs in: the path of a socket can't be long.
        { path: SOCKET_NAME, ...LISTENER },
        ...(settings.port ? [{ port: settings.port, bind_addresses: ["127.0.0.1"], ...LISTENER }] : []),
      ],
      database: { name: "sqlite3", args: { database: join(folder, "homeserver.db") } },
      media_store_path: join(folder, "media"),
      templates: { custom_template_directory: folder },
      log_config: join(folder, "logging.json"),
      app_service_config_files: [join(folder, "services.json")],
      modules: [{ module: WRONG_PASSWORDS_CLASS }],
      signing_key: `ed25519 a_first ${secret("signing key").toString("base64").replaceAll("=", "")}`,
      registration_shared_secret: secret("registration").toString("hex"),
      macaroon_secret_key: secret("macaroons").toString("hex"),
      form_secret: secret("forms").toString("hex"),

      // It talks to no other homeserver.
      federation_domain_whitelist: [],
      trusted_key_servers: [],
      ...(settings.linkPreviews ? LINK_PREVIEW_SETTINGS : { url_preview_enabled: false }),
      // The push gateway of this deployment runs on this machine.
      ip_range_whitelist: ["127.0.0.1", "::1"],
      presence: { enabled: true },
      user_directory: { enabled: true, search_all_users: true },
      // A new database is completed step by step, by default a second apart. One step empties the directory of users:
      // whoever signed up shortly before it would never be found.
      background_updates: { sleep_enabled: false },

      enable_registration: signUp !== "closed",
      enable_registration_without_verification: true,
      registration_requires_token: signUp === "invite-code",
      registrations_require_3pid: signUp === "email" ? ["email"] : [],
      ...(settings.quickPasswords && { bcrypt_rounds: 4 }),
      ...(settings.mailPort && { email: mailSettings(settings.mailPort) }),
      ...(settings.providersUrl && {
        oidc_providers: [
          providerSettings("google", "Google", settings.providersUrl, signUp),
          providerSettings("apple", "Apple", settings.providersUrl, signUp),
        ],
        // Pages that get the log-in token without another question. Synapse compares beginnings: the slash counts.
        sso: { client_whitelist: [`${publicOrigin}/`, "wyndlark://"] },
      }),
      ...RATE_LIMITS,
      ...settings.synapse,
    },
    "services.json": {
      id: "wyndlark",
      url: null,
      as_token: secret("services").toString("hex"),
      hs_token: secret("homeserver").toString("hex"),
      sender_localpart: "wyndlark-services",
      rate_limited: false,
      namespaces: {
        users: [
          // These names speak for the deployment: nobody can sign up with one. The system user registers like anybody.
          { regex: "@wyndlark(?!-system:)", exclusive: true },
          // The first that fits a name counts.
          { regex: "@.*", exclusive: false },
        ],
      },
    },
    "logging.json": {
      version: 1,
      formatters: { line: { format: "%(asctime)s %(levelname)s %(name)s %(message)s" } },
      handlers: { output: { class: "logging.StreamHandler", formatter: "line" } },
      root: { level: "WARNING", handlers: ["output"] },
      disable_existing_loggers: false,
    },
  };
}

const LISTENER = { type: "http", x_forwarded: true, resources: [{ names: ["client"], compress: false }] };

function mailSettings(port: number) {
  return {
    smtp_host: "127.0.0.1",
    smtp_port: port,
    enable_tls: false,
    app_name: "Wyndlark",
    notif_from: "Wyndlark <noreply@localhost.example>",
  };
}

/** Synapse refuses names of digits only, and names that begin with "_". The others would speak for the deployment. */
const LOCALPART_TEMPLATE =
  "{% set name = user.email.split('@')[0].lower() %}" +
  "{% if name.isdigit() or name.startswith(('_', 'wyndlark')) %}user-{% endif %}{{ name }}";

function providerSettings(id: string, name: string, url: string, signUp: HomeserverSettings["signUp"]) {
  return {
    idp_id: id,
    idp_name: name,
    idp_brand: id,
    issuer: `${url}/${id}/`,
    discover: false,
    // The providers run on this machine without encryption, which Synapse would refuse.
    skip_verification: true,
    client_id: "homeserver",
    client_secret: "local",
    client_auth_method: "client_secret_post",
    scopes: ["profile", "email"],
    authorization_endpoint: `${url}/${id}/authorize`,
    token_endpoint: `${url}/${id}/token`,
    userinfo_endpoint: `${url}/${id}/userinfo`,
    // Where newcomers need an invite code, they come through the sign-up page, which asks for it.
    enable_registration: signUp === "open" || signUp === "email",
    user_mapping_provider: {
      module: NEWCOMERS_CLASS,
      config: {
        localpart_template: LOCALPART_TEMPLATE,
        display_name_template: "{{ user.name }}",
        email_template: "{{ user.email }}",
      },
    },
  };
}

/** People who try things out, and tests side by side, do in a minute what a person does in a month. */
const UNLIMITED = { per_second: 1000, burst_count: 10_000 };

const RATE_LIMITS = {
  rc_message: UNLIMITED,
  rc_registration: UNLIMITED,
  rc_registration_token_validity: UNLIMITED,
  rc_login: { address: UNLIMITED, account: UNLIMITED, failed_attempts: WRONG_PASSWORDS_LIMIT },
  rc_admin_redaction: UNLIMITED,
  rc_joins: { local: UNLIMITED, remote: UNLIMITED },
  rc_joins_per_room: UNLIMITED,
  rc_key_requests: UNLIMITED,
  rc_3pid_validation: UNLIMITED,
  rc_invites: { per_room: UNLIMITED, per_user: UNLIMITED, per_issuer: UNLIMITED },
  rc_third_party_invite: UNLIMITED,
  rc_media_create: UNLIMITED,
  rc_presence: { per_user: UNLIMITED },
  rc_delayed_event_mgmt: UNLIMITED,
  rc_room_creation: UNLIMITED,
  rc_reports: UNLIMITED,
  rc_user_directory: UNLIMITED,
};
