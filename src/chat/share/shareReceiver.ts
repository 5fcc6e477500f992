import { type PluginListenerHandle, registerPlugin } from "@capacitor/core";
import type { NativeShare } from "./pendingShare.ts";

interface ShareReceiverPlugin {
  /** What the phone still holds for the app; empty when there is nothing. */
  take(): Promise<NativeShare>;
  addListener(event: "shared", listener: (share: NativeShare) => void): Promise<PluginListenerHandle>;
}

export const ShareReceiver = registerPlugin<ShareReceiverPlugin>("ShareReceiver");
