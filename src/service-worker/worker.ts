/*
 * The service worker. Built as one file at the site's root; it lives apart from the page and outlives it.
 */
import { takeTokenAnswer } from "./accessToken.ts";
import { answerCryptoModule } from "./cryptoModule.ts";
import { answerMedia, authenticatedMediaUrl } from "./media.ts";
import { openNotification } from "./notificationClick.ts";
import { receiveShare } from "./receiveShare.ts";
import { worker } from "./scope.ts";

// Pages that were opened before the worker was ready need it too.
worker.addEventListener("activate", (event) => event.waitUntil(worker.clients.claim()));
worker.addEventListener("message", (event) => takeTokenAnswer(event.data));
worker.addEventListener("notificationclick", (event) => event.waitUntil(openNotification(event.notification)));

worker.addEventListener("fetch", (event) => {
  const { method, url } = event.request;
  if (method === "POST" && new URL(url).pathname.endsWith("/share-target")) {
    event.respondWith(receiveShare(event.request));
    return;
  }
  if (method !== "GET") return;
  if (url.endsWith(".wasm")) {
    event.respondWith(answerCryptoModule(event.request));
    return;
  }
  const mediaUrl = authenticatedMediaUrl(url);
  if (mediaUrl) event.respondWith(answerMedia(mediaUrl, event.request, event.clientId));
});
