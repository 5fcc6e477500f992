/** By room, the draft ID of the composer that the user wrote in or pressed last: the chat's own or that of a thread. */
const lastUsed = new Map<string, string>();

export const noteUse = (roomId: string, draftId: string): void => void lastUsed.set(roomId, draftId);

export const wasUsedLast = (roomId: string, draftId: string): boolean => lastUsed.get(roomId) === draftId;
