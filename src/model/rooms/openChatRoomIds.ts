/** The rooms that a chat view shows now. It pages their history itself, so the chat list keeps its hands off. */
export const openChatRoomIds = new Set<string>();
