/*
 * The phone's native side, as the page sees it. A call outside the phone app fails: ask the platform first.
 */
import { type PluginListenerHandle, registerPlugin } from "@capacitor/core";

// The bridge's own package registers this plugin already; the app's native side adds one call to it.
export { SystemBars } from "@capacitor/core";

declare module "@capacitor/core/types/core-plugins" {
  interface SystemBarsPlugin {
    /** `dark`: a dark bar with light content. */
    setTheme(options: { color: string; dark: boolean }): Promise<void>;
  }
}

/** A plugin's events, each with what its handler gets. */
interface Emits<Events> {
  addListener<Name extends keyof Events & string>(
    event: Name,
    handler: (data: Events[Name]) => void,
  ): Promise<PluginListenerHandle>;
}

/** "DARK" means light content on a dark ground. */
export type BarStyle = "DARK" | "LIGHT";

export const StatusBar = registerPlugin<{
  setStyle(options: { style: BarStyle }): Promise<void>;
}>("StatusBar");

interface KeyboardPlugin extends Emits<{ keyboardWillShow: { keyboardHeight: number }; keyboardWillHide: void }> {
  setStyle(options: { style: BarStyle }): Promise<void>;
}
export const Keyboard = registerPlugin<KeyboardPlugin>("Keyboard");

export const SplashScreen = registerPlugin<{
  hide(options: { fadeOutDuration: number }): Promise<void>;
}>("SplashScreen");

export const Haptics = registerPlugin<{
  impact(options: { style: "LIGHT" | "MEDIUM" }): Promise<void>;
  notification(options: { type: "ERROR" }): Promise<void>;
  selectionChanged(): Promise<void>;
}>("Haptics");

interface AppEvents {
  /** Android only. */
  backButton: { canGoBack: boolean };
  resume: void;
  appStateChange: { isActive: boolean };
  /** A link opened the app. */
  appUrlOpen: { url: string };
}
interface AppPluginCalls extends Emits<AppEvents> {
  /** The link that started the app, if one did. */
  getLaunchUrl(): Promise<{ url: string } | undefined>;
  minimizeApp(): Promise<void>;
}
export const AppPlugin = registerPlugin<AppPluginCalls>("App");

export const Downloads = registerPlugin<{
  /** `data`: the bytes in Base64. */
  save(options: {
    name: string;
    mimeType: string;
    data: string;
    open: boolean;
    browser: boolean;
  }): Promise<{ uri: string }>;
  /** Fails with the code "NOT_FOUND" when the file is gone. */
  open(options: { uri: string; mimeType: string; browser: boolean }): Promise<void>;
  /** Android only. */
  transferring(options: { count: number }): Promise<void>;
}>("Downloads");

/** Android only. */
export const TextShare = registerPlugin<{
  share(options: { text: string; title: string }): Promise<void>;
}>("TextShare");

/** iOS only: gives a local address that a video element can stream from. */
export const MediaStreamPlugin = registerPlugin<{
  prepare(options: { url: string; token: string }): Promise<{ url: string }>;
}>("MediaStream");

export const Passwords = registerPlugin<{
  /** Fails with the code "CANCELLED" when the user declines. */
  save(options: { id: string; password: string; domain: string }): Promise<void>;
  get(options: { id: string }): Promise<{ password?: string; otherEntry?: boolean }>;
}>("Passwords");

/** What the native side needs to ask the homeserver by itself. */
interface NativeSession {
  homeserver: string;
  accessToken: string;
  userId: string;
}

export interface PushToken {
  token: string;
  /** The push service that issued it. */
  service: string;
}

/** A tap on a notification, or on one of its answer buttons. */
export interface NotificationOpen {
  roomId?: string;
  eventId?: string;
  threadId?: string;
  answer?: string;
  requestId?: string;
}

export type NotificationPermissionState = "granted" | "denied" | "prompt";

interface PushEvents {
  token: PushToken;
  arrived: { roomId?: string; eventId?: string };
  open: NotificationOpen;
}
interface PushPlugin extends Emits<PushEvents> {
  /** `sandbox`: this build's tokens belong to the sandbox push service. */
  isAvailable(): Promise<{ available: boolean; sandbox: boolean }>;
  checkPermissions(): Promise<{ notifications: NotificationPermissionState }>;
  requestPermissions(): Promise<{ notifications: NotificationPermissionState }>;
  getToken(): Promise<PushToken>;
  configure(options: { showPreview: boolean; language: string }): Promise<void>;
  /** The chat open on screen, or none. */
  setActiveRoom(options: { roomId: string | null }): Promise<void>;
  /** iOS only, like `clearSession`. */
  setSession(session: NativeSession): Promise<void>;
  clearSession(): Promise<void>;
  clearAll(): Promise<void>;
  show(notification: {
    title: string;
    body: string;
    roomId: string;
    eventId?: string;
    actions?: { answer: string; title: string }[];
  }): Promise<void>;
  /** Android only. */
  network(): Promise<{ transport: string; vpn: boolean }>;
  openSettings(): Promise<void>;
}
export const Push = registerPlugin<PushPlugin>("Push");

interface CallEvents {
  hangUp: void;
  answer: { callId?: string };
  declined: { callId?: string };
}
/** Android only. */
interface CallsPlugin extends Emits<CallEvents> {
  setSession(session: NativeSession): Promise<void>;
  startOngoing(options: { name: string; video: boolean }): Promise<void>;
  stopOngoing(): Promise<void>;
  clearSession(): Promise<void>;
}
export const Calls = registerPlugin<CallsPlugin>("Calls");
