/*
 * What the page and its service worker say to each other.
 */

/** From the worker to the page that asked for a file. */
export interface TokenRequest {
  type: "token";
  responseKey: string;
}

/** The page's answer. No token: nobody is signed in. */
export interface TokenAnswer {
  responseKey: string;
  token?: string;
}

/** From the worker to the window that a click on a notification brought to the front. */
export interface NotificationClickMessage {
  type: "notification-click";
  roomId: string;
  eventId?: string;
}

/** The cache that holds what another app shared, until the page takes it out. */
export const SHARE_INBOX = "wyndlark-share-inbox";
/** The entry with the shared text; always there, maybe empty. */
export const SHARE_INBOX_TEXT = "/share-inbox/text";
/** The entries with the shared files, each followed by its number from 0. */
export const SHARE_INBOX_FILE = "/share-inbox/file/";
/** The header that holds a shared file's name, percent-encoded. */
export const SHARE_FILE_NAME_HEADER = "x-file-name";
