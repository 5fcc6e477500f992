/**
 * Keeps a route's path in one constant for others to import.
 */
export const WAITING_ROUTE = "/chats/waiting";
