export type Platform = "android" | "ios";

/** What the phone answers to a call: a value, or an error's words and code. */
export type Reply = { value?: unknown; error?: { message: string; code?: string } };

interface Listener {
  plugin: string;
  eventName: unknown;
  handler(data: unknown): void;
}

declare global {
  interface Window {
    callPhone(plugin: string, method: string, options?: unknown): Promise<Reply>;
    phoneListeners: Map<unknown, Listener>;
  }
}

/** Runs in the page before its scripts, and leaves there what the phone app's web view does. It can import nothing. */
export function bridgeInPage({ platform, plugins }: { platform: Platform; plugins: Record<string, string[]> }): void {
  const listeners = new Map<unknown, Listener>();
  let listenerCount = 0;
  const Capacitor = {
    PluginHeaders: Object.entries(plugins).map(([name, methods]) => ({
      name,
      methods: [
        ...methods.map((name) => ({ name, rtype: "promise" })),
        { name: "addListener" },
        { name: "removeListener" },
      ],
    })),
    convertFileSrc: (path: string) => `${location.origin}/_capacitor_file_${path}`,
    async nativePromise(plugin: string, method: string, options: unknown) {
      const { value, error } = await window.callPhone(plugin, method, options);
      if (error) throw Object.assign(new Error(error.message), error);
      return value;
    },
    nativeCallback(plugin: string, method: string, options: Record<string, unknown>, handler: Listener["handler"]) {
      if (method === "removeListener") return listeners.delete(options.callbackId);
      listeners.set(++listenerCount, { plugin, eventName: options.eventName, handler });
      return listenerCount;
    },
  };

  // The room keys for notifications take a way of their own, which differs between the platforms.
  // oxlint-disable-next-line unicorn/consistent-function-scoping
  const tell = (method: string, options: object) => void window.callPhone("AlertKeys", method, options);
  const android = {
    androidBridge: {},
    WyndlarkAlertKeys: {
      put(sessions: string) {
        tell("put", { sessions: JSON.parse(sessions) });
        return true;
      },
      forget: (roomId: string) => tell("forget", { roomId }),
    },
  };
  const wyndlarkAlertKeys = {
    postMessage(message: string) {
      const { op, ...options } = JSON.parse(message);
      tell(op, options);
    },
  };
  const ios = { webkit: { messageHandlers: { bridge: {}, wyndlarkAlertKeys } } };
  Object.assign(window, { Capacitor, phoneListeners: listeners }, platform === "android" ? android : ios);
}
