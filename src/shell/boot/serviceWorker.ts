/*
 * Registers the worker and answers its token requests. The worker asks by message, and the page
 * replies to the sender with the same response key, so that the answer can be matched to its
 * question.
 */
import { CREDENTIAL_KEYS } from "../../app/session/credentials.ts";
import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import type { TokenAnswer } from "../../service-worker/protocol.ts";

/** Starts the worker that fetches media with the user's token. The app goes on without it. */
export function startServiceWorker(): void {
  if (!("serviceWorker" in navigator)) return;
  void register();
  navigator.serviceWorker.addEventListener("message", answerTokenRequest);
}

/**
 * Catches its own failures, so the caller can drop the promise without an unhandled rejection.
 */
async function register(): Promise<void> {
  try {
    const { scope } = await navigator.serviceWorker.register("/service-worker.js", { type: "module" });
    console.info("[Service Worker] Registered for authenticated media:", scope);
  } catch (error) {
    const reason = error instanceof Error ? error.message : error;
    console.warn("[Service Worker] Registration failed (non-critical):", reason);
  }
}

function answerTokenRequest({ data, source }: MessageEvent<unknown>): void {
  if (!isRecord(data) || data.type !== "token" || typeof data.responseKey !== "string" || !data.responseKey) return;
  // The token is read anew for each request. With none stored, the answer still goes out, its
  // token undefined.
  const answer: TokenAnswer = {
    responseKey: data.responseKey,
    token: deviceStorage.read(CREDENTIAL_KEYS.accessToken) ?? undefined,
  };
  source?.postMessage(answer);
}
