/** What journeys and `npm start` may choose about the homeserver. */
export interface HomeserverSettings {
  /** Who can make an account: anybody, who has an invite code, who confirms an e-mail address, or nobody. */
  signUp?: "open" | "invite-code" | "email" | "closed";
  /** A port to listen on beside the socket file, for tests whose people go past the front. */
  port?: number;
  /** The port of the mail server. Without one, the homeserver knows no e-mail addresses. */
  mailPort?: number;
  /** The address of the local sign-in providers "google" and "apple". */
  providersUrl?: string;
  /** The homeserver fetches the public pages that messages link to, for their cards. */
  linkPreviews?: boolean;
  /** Cheap password hashes, for accounts that guard nothing. */
  quickPasswords?: boolean;
  /** More of Synapse's own settings, laid over ours. */
  synapse?: Record<string, unknown>;
}
