import { Capacitor } from "@capacitor/core";
import { AppPlugin } from "../../app/native/plugins.ts";
import { isAndroid, isIOS } from "../../app/platform.ts";
import { latestOf } from "../../app/waiting/latest.ts";
import {
  keepPendingShare,
  type NativeShare,
  onShareElsewhere,
  readKeptShare,
  readNativeShare,
  replayPendingShare,
} from "./pendingShare.ts";
import { readShareInbox } from "./readShareInbox.ts";
import { ShareReceiver } from "./shareReceiver.ts";
import { useShareStore } from "./shareStore.ts";
import { waitForSyncing } from "./waitForSyncing.ts";

const arrivals = latestOf();
let started = false;
let hasReceived = false;

/** No share is waiting as far as the user knows, so there is nobody to tell. */
const warn = (error: unknown) => console.warn("[share] Couldn't look for a share:", error);

/** Takes in what other apps share. It runs once in a page: two readers of the inbox would split a share. */
export function startShareIntake(): void {
  if (started) return;
  started = true;
  if (!isAndroid() && !isIOS()) {
    onShareElsewhere(() => useShareStore.setState({ shared: null }));
    waitForSyncing()
      .then(async () => (await readShareInbox()) || (await showKeptShare()))
      .catch(warn);
    return;
  }
  if (isAndroid()) {
    ShareReceiver.addListener("shared", (share) => void receiveNativeShare(readNativeShare(share))).catch(warn);
  } else {
    AppPlugin.addListener("appUrlOpen", ({ url }) => url.includes("shared=1") && askThePhone()).catch(warn);
    AppPlugin.addListener("resume", askThePhone).catch(warn);
  }
  void waitForSyncing()
    // What arrived in this page is on screen already, or on its way to a chat.
    .then(async () => hasReceived || (await replayPendingShare(receiveNativeShare)) || (await showKeptShare()))
    .catch(warn)
    .then(askThePhone);
}

/** One that an earlier page has read, and that its user has neither sent nor refused. */
async function showKeptShare(): Promise<void> {
  const shared = await readKeptShare();
  if (shared && !useShareStore.getState().shared) useShareStore.setState({ shared });
}

async function askThePhone(): Promise<void> {
  try {
    await waitForSyncing();
    const share = readNativeShare(await ShareReceiver.take());
    if (share.files.length > 0 || share.text) await receiveNativeShare(share);
  } catch (error) {
    warn(error);
  }
}

async function receiveNativeShare(share: NativeShare): Promise<void> {
  hasReceived = true;
  const isLatest = arrivals.begin();
  keepPendingShare(share);
  const files: File[] = [];
  const unreadable: string[] = [];
  for (const { path, name, type } of share.files) {
    const body = await readNativeFile(path);
    if (body?.size) files.push(new File([body], name, { type: type || body.type }));
    else unreadable.push(name);
  }
  if (isLatest()) useShareStore.getState().receive({ files, text: share.text ?? "", unreadable });
}

async function readNativeFile(path: string): Promise<Blob | undefined> {
  try {
    const response = await fetch(Capacitor.convertFileSrc(path));
    // Not `ok`: iOS hands sound and video over without any status.
    if (response.status >= 400) throw new Error(`HTTP ${response.status}`);
    return await response.blob();
  } catch (error) {
    console.error("[share] Couldn't read a shared file:", error);
    return undefined;
  }
}
