import { execFile } from "node:child_process";
import { randomBytes } from "node:crypto";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import { freePort } from "../../deployment/freePort.ts";
import { findSynapse } from "../../deployment/homeserver/findSynapse.ts";
import { runSynapse } from "../../deployment/homeserver/runSynapse.ts";
import type { Homeserver } from "../../deployment/homeserver/startHomeserver.ts";

export const SERVER_NAME = "example.org";

export interface PlainHomeserver extends Homeserver {
  /** Makes accounts: nobody can sign up. */
  registrationSecret: string;
}

/** Synapse with the settings that it writes for a new homeserver, and nothing of this deployment. */
export async function startPlainHomeserver(folder: string): Promise<PlainHomeserver> {
  const synapse = await findSynapse();
  const settings = join(folder, "homeserver.yaml");
  const ask = ["--generate-config", "--server-name", SERVER_NAME, "--report-stats", "no", "--config-path", settings];
  await promisify(execFile)(synapse.command, [...synapse.args, ...ask], { cwd: folder, env: synapse.env });

  const port = await freePort();
  const registrationSecret = randomBytes(16).toString("hex");
  const onThisMachine = {
    listeners: [
      { port, type: "http", bind_addresses: ["127.0.0.1"], x_forwarded: true, resources: [{ names: ["client"] }] },
    ],
    registration_shared_secret: registrationSecret,
    // It asks nobody for keys, and its log is the one that its start reads.
    trusted_key_servers: [],
    log_config: null,
    // Everybody signs in from one address here.
    rc_login: { address: { per_second: 10, burst_count: 100 } },
  };
  await writeFile(join(folder, "here.json"), JSON.stringify(onThisMachine));
  const url = `http://127.0.0.1:${port}`;
  const running = await runSynapse(synapse, folder, ["homeserver.yaml", "here.json"], { url });
  return { url, serviceToken: "", registrationSecret, stop: running.stop };
}
