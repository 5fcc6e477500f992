/*
 * Gives an agent's account a password by way of a mail address, then moves the agent and checks
 * that neither the password nor the mail lets the old computer back in. It runs once with the
 * address still on the account and once with it removed before the move.
 */
import { addDevice, callApi } from "../harness/accounts.ts";
import { makeAgent } from "../harness/directory.ts";
import { expect, test } from "../signin/mailJourney.ts";
import { allowed, isAlive } from "./steps.ts";

for (const hidesAddress of [false, true]) {
  test(`a move shuts out a computer that got a password by mail${hidesAddress ? " and hid the address" : ""}`, async ({
    front: { origin },
    account,
    linkFor,
  }) => {
    const { userId } = await makeAgent(origin, account, "Scout");
    const old = { ...(await (await allowed(origin, account, userId, "Desk")).session()), password: "my own way in" };
    const token = old.accessToken;
    const email = `${old.username}@localhost.example`;
    // Starts a proof with a new secret and opens the mailed link. The id and the secret together
    // then serve as the proof, so the link has to be opened before they are used.
    const proveAddress = async (purpose: string, method: string) => {
      const client_secret = crypto.randomUUID();
      const body = { email, client_secret, send_attempt: 1 };
      const { sid } = await callApi(origin, `/account/${purpose}/email/requestToken`, { body });
      await fetch(await linkFor(email), { method });
      return { sid, client_secret };
    };
    const setPassword = async () => {
      const auth = { type: "m.login.email.identity", threepid_creds: await proveAddress("password", "POST") };
      // Keeps the existing sessions, as the old token is still needed to remove the address.
      await callApi(origin, "/account/password", { body: { auth, new_password: old.password, logout_devices: false } });
    };
    await callApi(origin, "/account/3pid", { token, body: { three_pid_creds: await proveAddress("3pid", "GET") } });
    await setPassword();
    if (hidesAddress)
      await callApi(origin, "/account/3pid/delete", { token, body: { medium: "email", address: email } });
    // Shows that the password works before the move, and leaves a second session that the move has
    // to end.
    const second = await addDevice(origin, old);

    const moved = await (await allowed(origin, account, userId, "Laptop")).session();
    await expect(addDevice(origin, old)).rejects.toThrow("403");
    await expect(setPassword()).rejects.toThrow("M_THREEPID_NOT_FOUND");
    // The second device is shut out, while the session made by the move lives on.
    expect([await isAlive(origin, second), await isAlive(origin, moved)]).toEqual([false, true]);
  });
}
