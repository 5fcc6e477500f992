/*
 * Checks that the approval dialog gives way to an open password question and appears once that is
 * gone. Both stores are set directly, with no real device or server.
 */
import type { VerificationRequest } from "matrix-js-sdk/lib/crypto-api/index.js";
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { usePasswordCheckStore } from "../app/session/passwordCheck/passwordCheckStore.ts";
import { useIncomingApproval } from "./approval/incomingApproval.ts";
import { IncomingDeviceApprovalDialog } from "./IncomingDeviceApprovalDialog.tsx";

/**
 * Searches the whole document, because the container rendered into below is never attached to it.
 */
const shown = () => document.querySelector("[data-testid=incoming-device-approval]") !== null;

test("a device that asks waits until the user has typed their password", async () => {
  // React expects this flag wherever act is used.
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const { setPendingRequest } = usePasswordCheckStore.getState();
  await act(async () => createRoot(document.createElement("div")).render(<IncomingDeviceApprovalDialog />));

  const question = {
    authData: { completed: [] },
    userId: "@a:hs",
    makeRequest: vi.fn(),
    resolve: vi.fn(),
    reject: vi.fn(),
  };
  await act(async () => setPendingRequest(question));
  // An empty object will do, since the dialog only looks at whether there is a request. The
  // request stays in the store while hidden, so clearing the question is enough to show it.
  await act(async () => useIncomingApproval.setState({ request: {} as VerificationRequest }));
  expect(shown()).toBe(false);
  await act(async () => setPendingRequest(null));
  expect(shown()).toBe(true);
});
