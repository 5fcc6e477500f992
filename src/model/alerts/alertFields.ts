/*
 * What a sender says in the clear about whom an event concerns, so that servers can tell also of an encrypted one. The
 * account's push rules match these fields.
 */

/** The users to alert, separated by blanks. */
export const ALERT_FIELD = "wyndlark_alert";
/** "1" for a change that needs nobody's attention. */
export const QUIET_FIELD = "wyndlark_quiet";
/** Who follows the thread of a reply, separated by blanks. */
export const THREAD_FOR_FIELD = "wyndlark_thread_for";
/** When nobody but the sender does. */
export const NO_FOLLOWERS = "-";
