import { attemptLimit, sharedLimit } from "../attemptLimit.ts";

/**
 * Limits how often the owner of an account can be asked to let somebody in. The caller's own share counts first, so that
 * one stranger can't use up an account's.
 */
export function askLimit(): (caller: string, account: string) => void {
  const countForCaller = attemptLimit(60);
  const countForCallerAndAccount = attemptLimit(5);
  const countForAccount = sharedLimit(10);
  return (caller, account) => {
    countForCaller(caller);
    countForCallerAndAccount(`${caller} ${account}`);
    countForAccount(caller, account);
  };
}
