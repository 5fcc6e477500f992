/*
 * Runs checkBackupStatus against a hand-made client, with the real fetchBackupInfo in between.
 * Each test picks the server's one answer and, where a backup exists, whether its key matches,
 * then looks at the status that comes out. Failures never reach the tests as exceptions, since
 * checkBackupStatus catches them.
 */
import { ConnectionError, type MatrixClient, MatrixError } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { checkBackupStatus } from "./checkBackupStatus.ts";

const INFO = { version: "7", algorithm: "m.megolm_backup.v1.curve25519-aes-sha2", auth_data: { public_key: "abc" } };

/** A client whose server answers one request, and whose device has the backup's key or only its signature. */
function clientWith(answer: unknown, matchesDecryptionKey = false): MatrixClient {
  const authedRequest = async () => {
    if (answer instanceof Error) throw answer;
    return answer;
  };
  const crypto = {
    // `trusted` stays true throughout, so isTrusted in the result can follow only
    // matchesDecryptionKey.
    isKeyBackupTrusted: async () => ({ trusted: true, matchesDecryptionKey }),
    olmMachine: { disableBackup: async () => {} },
    // The same version as INFO means the backup is already on; otherwise enableBackup would call
    // checkKeyBackupAndEnable, which this stub lacks.
    getActiveSessionBackupVersion: async () => INFO.version,
  };
  return { http: { authedRequest }, getCrypto: () => crypto, getUserId: () => "@ann:hs" } as unknown as MatrixClient;
}

test("only the server's own word counts as having no backup", async () => {
  const notFound = new MatrixError({ errcode: "M_NOT_FOUND" }, 404);
  expect(await checkBackupStatus(clientWith(notFound))).toMatchObject({ hasBackup: false, checked: true });
});

// The third case is a 404 too: the status counts only together with M_NOT_FOUND.
test.each([
  ["the server is in trouble", new MatrixError({ errcode: "M_UNKNOWN" }, 500)],
  ["the connection is lost", new ConnectionError("fetch failed")],
  ["something else answers at this address", new MatrixError({ errcode: "M_UNRECOGNIZED" }, 404)],
  ["the answer makes no sense", { hello: "world" }],
])("says nothing when %s", async (_, answer) => {
  expect((await checkBackupStatus(clientWith(answer))).checked).toBeUndefined();
});

test("a signed backup whose key is missing here can't be read yet", async () => {
  expect(await checkBackupStatus(clientWith(INFO, false))).toMatchObject({ hasBackup: true, isTrusted: false });
  expect(await checkBackupStatus(clientWith(INFO, true))).toMatchObject({ isTrusted: true, version: "7" });
});
