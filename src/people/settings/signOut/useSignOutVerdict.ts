/*
 * Keeps a verdict in state and asks for one whenever there is none, so clearing it is what starts
 * a new question.
 */
import { useEffect, useState } from "react";
import { judgeSignOut, type SignOutVerdict } from "../../../security/backup/judgeSignOut.ts";

/** Nothing while the server is being asked. */
export function useSignOutVerdict(userId: string): [verdict: SignOutVerdict | undefined, askAgain: () => void] {
  const [verdict, setVerdict] = useState<SignOutVerdict>();
  useEffect(() => {
    if (verdict) return undefined;
    // An answer that comes after unmounting or a change of user is dropped.
    let wanted = true;
    void judgeSignOut(userId).then((found) => wanted && setVerdict(found));
    return () => {
      wanted = false;
    };
  }, [userId, verdict]);
  return [verdict, () => setVerdict(undefined)];
}
