export const agentPath = (userId: string): string => `/agents/${encodeURIComponent(userId)}`;

/** To the set-up of a team that is made but not started. */
export const teamSetupPath = (roomId: string): string => `/agents/teams/new?team=${encodeURIComponent(roomId)}`;

export const teamPath = (roomId: string): string => `/agents/teams/${encodeURIComponent(roomId)}`;
