/*
 * Runs a sign-in offer through its steps: making, showing, asking, then allowed, or expired if no
 * device claims it in time. One effect creates the offer, a second polls it while it is shown, and
 * answer sends the user's decision. A refusal has no step of its own but calls onRefused. Calling
 * renew goes back to making, which starts the first effect again.
 */
import { useEffect, useRef, useState } from "react";
import { requireClient } from "../../app/client/requireClient.ts";
import { serverErrorText } from "../../app/errors/serverErrorText.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { deviceNameFromDisplayName } from "../../model/devices/deviceNames.ts";
import {
  checkSigninOffer,
  createSigninOffer,
  decideSigninOffer,
  type SigninOffer,
} from "../../signin/approve/approvalService.ts";
import { translate } from "../../text/translate.ts";

/**
 * The pause between the end of one check and the start of the next, so slow replies never make
 * checks overlap.
 */
const NEW_DEVICE_POLL_MS = 2000;

/**
 * Only the steps that need an offer carry one, so reading state.offer requires checking the step
 * first.
 */
type NewDeviceState =
  | { step: "making" | "allowed" | "expired" }
  | { step: "showing"; offer: SigninOffer }
  | { step: "asking"; offer: SigninOffer; deviceName: string };

const failureText = (error: unknown) => serverErrorText(error, translate("settings.newDevice.failed"));

/** Offers a new device to sign in, waits until one claims the offer, and takes the user's answer to it. */
export function useSigninOffer(onRefused: () => void) {
  const clientReady = useSessionStore((session) => session.clientReady);
  const [state, setState] = useState<NewDeviceState>({ step: "making" });
  const [error, setError] = useState("");
  const [answering, setAnswering] = useState(false);
  const making = useRef(false);

  useEffect(() => {
    // Waits for the client, and runs again when clientReady turns true. The ref stops a second
    // offer from being made while the first request is under way, for instance when React's Strict
    // Mode runs the effect twice.
    if (state.step !== "making" || !clientReady || making.current) return;
    making.current = true;
    createSigninOffer(requireClient())
      .then((offer) => setState({ step: "showing", offer }))
      .catch((failure: unknown) => setError(failureText(failure)))
      .finally(() => (making.current = false));
  }, [state.step, clientReady]);

  // Leaving "showing" or unmounting runs the returned function, which ends the polling.
  useEffect(() => (state.step === "showing" ? watchOffer(state.offer, setState) : undefined), [state]);

  async function answer({ offerId }: SigninOffer, allow: boolean): Promise<void> {
    setAnswering(true);
    setError("");
    try {
      await decideSigninOffer(requireClient(), offerId, allow);
      if (allow) setState({ step: "allowed" });
      else onRefused();
    } catch (failure) {
      setError(failureText(failure));
    }
    setAnswering(false);
  }

  return { state, error, answering, answer, renew: () => setState({ step: "making" }) };
}

/** Asks until the offer is claimed or has expired. Gives the function that ends the watch. */
function watchOffer(offer: SigninOffer, moveOn: (state: NewDeviceState) => void): () => void {
  // Clearing the timer cannot stop a check that is already waiting for its reply; this flag makes
  // such a late reply go unused.
  let watching = true;
  let timer = setTimeout(check, NEW_DEVICE_POLL_MS);
  async function check(): Promise<void> {
    // A failed request counts as no news: it gives undefined, matches neither status, and the next
    // check follows after the usual pause.
    const found = await checkSigninOffer(requireClient(), offer.offerId).catch(() => undefined);
    if (!watching) return;
    if (found?.status === "claimed") {
      moveOn({ step: "asking", offer, deviceName: deviceNameFromDisplayName(found.deviceName) });
    } else if (found?.status === "expired") moveOn({ step: "expired" });
    else timer = setTimeout(check, NEW_DEVICE_POLL_MS);
  }
  return () => {
    watching = false;
    clearTimeout(timer);
  };
}
