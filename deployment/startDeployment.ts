import { type Front, type Site, startFront } from "./front/startFront.ts";
import type { HomeserverSettings } from "./homeserver/settings.ts";
import { type Homeserver, startHomeserver } from "./homeserver/startHomeserver.ts";
import { takeKeptPort } from "./keptPort.ts";
import type { Mail } from "./mail/readMail.ts";
import { type Mailbox, startMailbox } from "./mail/startMailbox.ts";
import { startProviders } from "./oidc/startProviders.ts";
import type { ServiceSettings } from "./services/deploymentServices.ts";

export interface Deployment {
  /** The address to open. */
  origin: string;
  /** Where it ran at first, and will again once no other program has that port. */
  keptPort: number;
  front: Front;
  homeserver: Homeserver;
  /** Where the homeserver's mails end up. */
  mailbox?: Mailbox;
  /** The address of the sign-in providers; further fronts need it too. */
  providersUrl?: string;
  stop(): Promise<void>;
}

interface DeploymentOptions {
  dataFolder: string;
  /** For the first start with this folder. */
  port?: number;
  site: Site;
  settings?: HomeserverSettings;
  /** Lets the homeserver send mails, to a mailbox here. The sign-up form then asks for an e-mail address. */
  mail?: boolean;
  onMail?: (mail: Mail) => void;
  /** Runs the sign-in providers "google" and "apple". */
  providers?: boolean;
  signinTimes?: ServiceSettings["signinTimes"];
  keepsRecord?: boolean;
}

/** A whole local deployment: the homeserver, the front that serves it together with the app, and what they need. */
export async function startDeployment(options: DeploymentOptions): Promise<Deployment> {
  const { dataFolder, site, signinTimes, keepsRecord } = options;
  const started: { stop(): Promise<void> }[] = [];
  const stop = async () => {
    for (const part of started.toReversed()) await part.stop();
  };
  const keep = <Part extends { stop(): Promise<void> }>(part: Part): Part => {
    started.push(part);
    return part;
  };

  try {
    // Taken before anything else, so that nobody gets between the app's address and its pages.
    const { at, kept: keptPort } = await takeKeptPort(dataFolder, options.port);
    keep(at);
    const needsMail = options.mail || options.settings?.signUp === "email";
    const mailbox = needsMail ? keep(await startMailbox(options.onMail)) : undefined;
    const providersUrl = options.providers ? keep(await startProviders()).url : undefined;
    const homeserver = keep(
      await startHomeserver({
        dataFolder,
        publicOrigin: `http://localhost:${at.port}`,
        settings: { mailPort: mailbox?.port, providersUrl, ...options.settings },
      }),
    );
    const front = keep(await startFront({ homeserver, at, site, dataFolder, providersUrl, signinTimes, keepsRecord }));
    return { origin: front.origin, keptPort, front, homeserver, mailbox, providersUrl, stop };
  } catch (error) {
    await stop();
    throw error;
  }
}
