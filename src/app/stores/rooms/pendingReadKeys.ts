/** Where read marks wait until the server confirms them, in local storage. */
export const pendingReadKey = (userId: string): string => `wyndlark.pending_read.${userId}`;

/** The same in the phone's own store. */
export const nativePendingReadKey = (userId: string): string => `wyndlark.pending_read_native.${userId}`;
