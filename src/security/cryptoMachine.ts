import type { CrossSigningStatus, OlmMachine } from "@matrix-org/matrix-sdk-crypto-wasm";
import { ClientPrefix, type MatrixClient, Method } from "matrix-js-sdk";
import type { OutgoingRequestProcessor } from "matrix-js-sdk/lib/rust-crypto/OutgoingRequestProcessor.js";
import type { RustCrypto } from "matrix-js-sdk/lib/rust-crypto/rust-crypto.js";
import type { UIAuthCallback } from "matrix-js-sdk/lib/interactive-auth.js";
import { oneAfterAnother } from "../app/waiting/oneAfterAnother.ts";

/*
 * The only place that reaches behind the Matrix SDK's public crypto interface. Its own operations replace the
 * account's keys first and find out afterwards whether the server lets them; these leave the order to the caller.
 */

/** The SDK's types name its private members without describing them. Naming one fails to compile once it is renamed. */
type Private<_Member, Type> = Type;

interface CryptoInternals extends Pick<RustCrypto, "pushSecretToVerifiedDevices"> {
  olmMachine: Private<RustCrypto["olmMachine"], OlmMachine>;
  outgoingRequestProcessor: Private<RustCrypto["outgoingRequestProcessor"], OutgoingRequestProcessor>;
}

/** Loaded with the client's encryption long before anything here runs. */
const cryptoPackage = () => import("@matrix-org/matrix-sdk-crypto-wasm");

const hasInternals = (crypto: object): crypto is CryptoInternals => "olmMachine" in crypto;

function internalsOf(client: MatrixClient): CryptoInternals | undefined {
  const crypto: object | undefined = client.getCrypto();
  return crypto && hasInternals(crypto) ? crypto : undefined;
}

function requireInternals(client: MatrixClient): CryptoInternals {
  const internals = internalsOf(client);
  if (!internals) throw new Error("Encryption is not initialized");
  return internals;
}

/** How many room keys this device has, and how many of them are in the backup. */
export async function countRoomKeys(client: MatrixClient): Promise<{ total: number; backedUp: number } | undefined> {
  const counts = await internalsOf(client)?.olmMachine.roomKeyCounts();
  return counts && { total: counts.total, backedUp: counts.backedUp };
}

/** Sends the room keys that are not in the backup yet. By itself, the SDK does so up to ten seconds later. */
export async function backUpRoomKeys(client: MatrixClient): Promise<void> {
  const { olmMachine, outgoingRequestProcessor } = requireInternals(client);
  for (;;) {
    const request = await olmMachine.backupRoomKeys();
    if (!request) return;
    await outgoingRequestProcessor.makeOutgoingRequest(request);
  }
}

/** Counts every room key as not backed up, and stops backing up until that is switched on again. */
export async function forgetWhatIsBackedUp(client: MatrixClient): Promise<void> {
  await requireInternals(client).olmMachine.disableBackup();
}

/** The private keys of the account's identity. */
export interface IdentityKeys {
  master: string;
  selfSigning: string;
  /** Vouches for other people only; a device does without it. */
  userSigning?: string;
}

export async function exportIdentityKeys(client: MatrixClient): Promise<Required<IdentityKeys> | undefined> {
  const keys = await requireInternals(client).olmMachine.exportCrossSigningKeys();
  if (!keys?.masterKey || !keys.self_signing_key || !keys.userSigningKey) return undefined;
  return { master: keys.masterKey, selfSigning: keys.self_signing_key, userSigning: keys.userSigningKey };
}

export function importIdentityKeys(client: MatrixClient, keys: IdentityKeys): Promise<CrossSigningStatus> {
  return requireInternals(client).olmMachine.importCrossSigningKeys(keys.master, keys.selfSigning, keys.userSigning);
}

/** Makes a new identity on this device. Nobody else knows of it before `publish`, which the server may refuse. */
export async function createIdentity(
  client: MatrixClient,
): Promise<{ publish(authorize: UIAuthCallback<void>): Promise<void> }> {
  const { olmMachine, outgoingRequestProcessor } = requireInternals(client);
  const { uploadKeysRequest, uploadSigningKeysRequest, uploadSignaturesRequest } =
    await olmMachine.bootstrapCrossSigning(true);
  return {
    async publish(authorize) {
      for (const request of [uploadKeysRequest, uploadSigningKeysRequest, uploadSignaturesRequest]) {
        if (request) await outgoingRequestProcessor.makeOutgoingRequest(request, authorize);
      }
    },
  };
}

/** The private key of a key backup that doesn't exist yet. */
export async function createBackupKey(): Promise<string> {
  const { BackupDecryptionKey } = await cryptoPackage();
  return BackupDecryptionKey.createRandomKey().toBase64();
}

export async function backupPublicKey(privateKey: string): Promise<string> {
  const { BackupDecryptionKey } = await cryptoPackage();
  return BackupDecryptionKey.fromBase64(privateKey).megolmV1PublicKey.publicKeyBase64;
}

/** Opens a new backup beside the earlier ones; from now on it is the account's current one. Gives its version. */
export async function createBackupVersion(client: MatrixClient, privateKey: string): Promise<string> {
  const { olmMachine } = requireInternals(client);
  const { BackupDecryptionKey } = await cryptoPackage();
  const { algorithm, publicKeyBase64 } = BackupDecryptionKey.fromBase64(privateKey).megolmV1PublicKey;
  const authData = { public_key: publicKeyBase64 };
  // Devices that trust this signature keep backing up without being given the key.
  const signatures: unknown = JSON.parse((await olmMachine.sign(JSON.stringify(authData))).asJSON());
  const { version } = await client.http.authedRequest<{ version: string }>(
    Method.Post,
    "/room_keys/version",
    undefined,
    { algorithm, auth_data: { ...authData, signatures } },
    { prefix: ClientPrefix.V3 },
  );
  return version;
}

/** Hands a secret to the account's other trusted devices, so that they need no code. */
export async function shareSecret(client: MatrixClient, name: string): Promise<void> {
  await requireInternals(client).pushSecretToVerifiedDevices(name);
}

/**
 * What two devices say to each other while one approves the other goes out in its order. By itself, the SDK lets the next
 * message overtake one that has to be sent again, and the other device then waits for ever.
 */
export function keepApprovalsInOrder(client: MatrixClient): void {
  const { outgoingRequestProcessor: processor } = requireInternals(client);
  const inTurn = oneAfterAnother();
  const send = processor.makeOutgoingRequest.bind(processor);
  processor.makeOutgoingRequest = (request, authorize) => {
    const isVerification = "event_type" in request && request.event_type.startsWith("m.key.verification.");
    const approval = isVerification && /"transaction_id":"([^"]+)"/.exec(request.body)?.[1];
    return approval ? inTurn(approval, () => send(request, authorize)) : send(request, authorize);
  };
}
