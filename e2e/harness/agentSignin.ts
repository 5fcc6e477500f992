import { setTimeout as sleep } from "node:timers/promises";
import { type Account, callApi } from "./accounts.ts";
import { askDirectory, callDirectory } from "./directory.ts";

export interface AgentSignin {
  requestId: string;
  /** What the owner must tap. */
  number: number;
  /** Waits for the owner's answer and logs in. Fails when the request is denied or lapses. */
  session(): Promise<Account>;
}

/** Asks to run an agent on a computer, with no right but to know its name. */
export async function askToSignIn(origin: string, user: string, computer: string): Promise<AgentSignin> {
  const { request_id, secret, number } = await callDirectory(origin, "signin/request", { user, device_name: computer });

  async function session(): Promise<Account> {
    for (; ; await sleep(200)) {
      const { status, reply } = await askDirectory(origin, "signin/wait", { request_id, secret });
      if (status === 429 || reply.status === "waiting") continue;
      if (reply.status !== "allowed") throw new Error(`The sign-in of ${user} ended as ${reply.status}`);
      const made = await callApi<{ user_id: string; access_token: string; device_id: string }>(origin, "/login", {
        body: { type: "m.login.token", token: reply.login_token, initial_device_display_name: computer },
      });
      const { user_id: userId, access_token: accessToken, device_id: deviceId } = made;
      return { userId, username: userId.slice(1, userId.indexOf(":")), password: "", accessToken, deviceId };
    }
  }

  return { requestId: request_id, number, session };
}
