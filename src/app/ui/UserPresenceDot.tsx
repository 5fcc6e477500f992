/*
 * Looks up a user's presence by ID and hands the result to PresenceDot, which draws nothing when
 * it is null.
 */
import { PresenceDot } from "./PresenceDot.tsx";
import { isPresenceOnline, usePresence } from "./usePresence.ts";

interface UserPresenceDotProps {
  userId: string | undefined;
  size: number;
  testId?: string;
}

/** Whether somebody is online, on their avatar. */
export function UserPresenceDot({ userId, size, testId }: UserPresenceDotProps) {
  return <PresenceDot online={isPresenceOnline(usePresence(userId)?.state)} size={size} testId={testId} />;
}
