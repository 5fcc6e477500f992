const ALERT_KEYS_MAX = 500;

/** A room key as the crypto module exports it. */
interface AlertKey {
  session_id: string;
  room_id: string;
  key: string;
}

/** The keys that the phone has, by session, the oldest first. */
export type HandedAlertKeys = Map<string, { roomId: string; key: string }>;

/**
 * Which keys the phone lacks, the least recently used first. Only the newest sessions are looked at: the phone
 * holds no more, and older ones would push out what it needs now.
 */
export function pickAlertKeys(
  keys: readonly AlertKey[],
  lastUsed: ReadonlyMap<string, number>,
  handed: HandedAlertKeys,
  limit = ALERT_KEYS_MAX,
): AlertKey[] {
  const usedAt = ({ session_id }: AlertKey): number => lastUsed.get(session_id) ?? -1;
  return keys
    .toReversed()
    .toSorted((one, other) => usedAt(other) - usedAt(one))
    .slice(0, limit)
    .filter(({ session_id, key }) => handed.get(session_id)?.key !== key)
    .toReversed();
}

/** Notes what the phone was given now, and forgets what it has dropped by that. */
export function rememberHandedKeys(handed: HandedAlertKeys, picked: readonly AlertKey[], limit = ALERT_KEYS_MAX): void {
  for (const { session_id, room_id, key } of picked) {
    handed.delete(session_id);
    handed.set(session_id, { roomId: room_id, key });
  }
  for (const sessionId of handed.keys()) {
    if (handed.size <= limit) return;
    handed.delete(sessionId);
  }
}
