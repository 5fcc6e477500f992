/*
 * Checks that a kept code is dropped once it opens nothing, unless another was stored during the
 * check.
 */
import "fake-indexeddb/auto";
import type { MatrixClient } from "matrix-js-sdk";
import { encodeRecoveryKey } from "matrix-js-sdk/lib/crypto-api/index.js";
import { expect, test, vi } from "vitest";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { opensBackup } from "../backup/opensBackup.ts";
import { keepBackupCodeSealed, readBackupCode } from "./backupCode.ts";
import { checkKeptCode } from "./keptBackupCode.ts";

vi.mock("../backup/opensBackup.ts");
// Locking the backup anew does nothing here, so a code that opens nothing stays that way.
vi.mock("../backup/setupKeyBackupWithPassphrase.ts", () => ({ lockOrphanedBackup: async () => {} }));

const ANN = "@ann:example.org";
const codeOf = (byte: number) => encodeRecoveryKey(new Uint8Array(32).fill(byte)) ?? "";

test("an outdated code is forgotten, but not the one that took its place while the server was asked", async () => {
  const client = {} as MatrixClient;
  useSessionStore.setState({ userId: ANN });
  vi.mocked(opensBackup).mockImplementation(async (_, key) => key[0] === 2);
  await keepBackupCodeSealed(ANN, codeOf(1));
  expect(await checkKeptCode(client, ANN)).toBeNull();
  expect(await readBackupCode(ANN)).toBeNull();

  await keepBackupCodeSealed(ANN, codeOf(1));
  // For the first question only: stores code 2 while code 1 is being tried, and turns the true
  // from storing into false. The check then finds another code than it began with, starts over and
  // returns code 2.
  vi.mocked(opensBackup).mockImplementationOnce(async () => !(await keepBackupCodeSealed(ANN, codeOf(2))));
  expect(await checkKeptCode(client, ANN)).toBe(codeOf(2));
});
