export const agentPath = (userId: string): string => `/agents/${encodeURIComponent(userId)}`;

export const teamPath = (roomId: string): string => `/agents/teams/${encodeURIComponent(roomId)}`;
