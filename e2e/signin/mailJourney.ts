/*
 * Gives journeys a deployment with mail and sign-in providers. It is started once per worker, and
 * the homeserver and the front are taken from it, so whatever builds on those two fixtures reaches
 * the same servers. Links in mails are read from its mailbox.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { freePort } from "../../deployment/freePort.ts";
import { type Deployment, startDeployment } from "../../deployment/startDeployment.ts";
import { test as base } from "../harness/journey.ts";

interface MailFixtures {
  deployment: Deployment;
  /** The link in the latest mail to an address. */
  linkFor(address: string): Promise<string>;
}

/** For journeys before a homeserver that sends mails and works with sign-in providers. */
export const test = base.extend<object, MailFixtures>({
  deployment: [
    async ({ site }, use) => {
      const dataFolder = await mkdtemp(join(tmpdir(), "wyndlark-signin-"));
      const settings = { quickPasswords: true, port: await freePort() };
      const deployment = await startDeployment({ dataFolder, site, settings, mail: true, providers: true });
      // Holds here until the worker no longer needs the deployment. Stopping it then comes before
      // removing the folder that it works in.
      await use(deployment);
      await deployment.stop();
      await rm(dataFolder, { recursive: true, force: true });
    },
    { scope: "worker" },
  ],
  homeserver: [async ({ deployment }, use) => use(deployment.homeserver), { scope: "worker" }],
  front: [async ({ deployment }, use) => use(deployment.front), { scope: "worker" }],
  linkFor: [
    async ({ deployment }, use) =>
      use(async (address) => {
        const mail = await deployment.mailbox?.mailTo(address);
        if (!mail?.links[0]) throw new Error(`No link for ${address}`);
        return mail.links[0];
      }),
    { scope: "worker" },
  ],
});

export { expect } from "../harness/journey.ts";
