import { randomUUID } from "node:crypto";
import type { BrowserContext } from "@playwright/test";
import { bridgeInPage, type Platform, type Reply } from "./bridgeInPage.ts";
import { type Method, phonePlugins } from "./phonePlugins.ts";

export type { Platform };

/** A plugin with one of its methods or events, such as "App.minimizeApp". */
type Name = `${string}.${string}`;

/** The phone's side of the app. It lives outside the page, so all of it outlasts a reload. */
export interface Bridge {
  /** The options of each call so far. */
  calls(name: Name): unknown[];
  /** From now on the method answers so. What it throws reaches the page with its `code`. */
  answer(name: Name, method: Method): void;
  /** Sends an event, as soon as the page listens for it. */
  emit(name: Name, data?: unknown): Promise<void>;
  /** The native key-value store. */
  preferences: Map<string, string>;
  /** Its own: the homeserver takes a phone from whoever had it before. */
  pushToken: string;
}

/** Makes the pages that this browser opens from now on believe that they run in the phone app. */
export async function installBridge(context: BrowserContext, platform: Platform): Promise<Bridge> {
  const preferences = new Map<string, string>();
  const pushToken = randomUUID();
  const plugins = phonePlugins(platform, preferences, pushToken);
  const calls: { name: string; options: unknown }[] = [];
  const answers = new Map<string, Method>();

  await context.exposeFunction("callPhone", async (plugin: string, method: string, options: never): Promise<Reply> => {
    const name = `${plugin}.${method}`;
    calls.push({ name, options: options ?? {} });
    try {
      return { value: await (answers.get(name) ?? plugins[plugin]?.[method])?.(options) };
    } catch (error) {
      const { message, code } = error as NonNullable<Reply["error"]>;
      return { error: { message, code } };
    }
  });
  const methodNames = Object.entries(plugins).map(([plugin, methods]) => [plugin, Object.keys(methods)] as const);
  await context.addInitScript(bridgeInPage, { platform, plugins: Object.fromEntries(methodNames) });

  /** A misspelt name would make "it was never called" true for ever. */
  function known(name: Name): Name {
    const [plugin = "", method = ""] = name.split(".");
    if (!plugins[plugin]?.[method]) throw new Error(`There is no ${name} on ${platform}`);
    return name;
  }

  return {
    preferences,
    pushToken,
    calls(name) {
      known(name);
      return calls.filter((call) => call.name === name).map(({ options }) => options);
    },
    answer: (name, method) => void answers.set(known(name), method),
    async emit(name, data) {
      const [page] = context.pages();
      if (!page) throw new Error("The phone app is closed");
      await page.waitForFunction(handToListeners, { name, data }, { timeout: 20_000 });
    },
  };
}

/** Runs in the page; answers whether anybody listened. */
function handToListeners({ name, data }: { name: string; data: unknown }): boolean {
  const listeners = [...window.phoneListeners.values()].filter((one) => `${one.plugin}.${one.eventName}` === name);
  for (const { handler } of listeners) handler(data);
  return listeners.length > 0;
}
