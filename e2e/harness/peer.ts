import { randomUUID } from "node:crypto";
import { type IContent, type IEvent, type MatrixClient, MatrixEvent, type Room } from "matrix-js-sdk";
import type { CryptoBackend } from "matrix-js-sdk/lib/common-crypto/CryptoBackend.js";
import { type Account, addDevice, callApi, makeAccount } from "./accounts.ts";
import { startPeerClient, until } from "./peerClient.ts";
import { downloadFile, type FileSource, uploadFile } from "./peerFiles.ts";
import { roomPath } from "./room.ts";

/** An event as the peer read it: decrypted, and with no edit applied. */
export interface ReadEvent {
  id: string;
  sender: string;
  type: string;
  content: IContent;
  encrypted: boolean;
}

const text = (body: string) => ({ msgtype: "m.text", body });

/** Somebody with another client: the SDK alone, without a page. Whatever sends answers with the event's ID. */
export class Peer implements Account {
  readonly userId: string;
  readonly username: string;
  readonly password: string;
  readonly accessToken: string;
  readonly deviceId: string;
  /** For what has no method here: typing, receipts, invitations, state. */
  readonly client: MatrixClient;
  /** What it tells the server in the clear beside a message. The app does so, other clients don't. */
  tellBeside: (room: Room, content: IContent) => object = () => ({});

  /** A name makes a new account; an account gets a further device. */
  static async start(origin: string, who: string | Account): Promise<Peer> {
    const isNew = typeof who === "string";
    const account = await (isNew ? makeAccount(origin, who) : addDevice(origin, who));
    return new Peer(account, await startPeerClient(origin, account, isNew));
  }

  protected constructor(account: Account, client: MatrixClient) {
    this.userId = account.userId;
    this.username = account.username;
    this.password = account.password;
    this.accessToken = account.accessToken;
    this.deviceId = account.deviceId;
    this.client = client;
  }

  stop(): void {
    this.client.stopClient();
  }

  async join(roomId: string): Promise<void> {
    await this.call("POST", `${roomPath(roomId)}/join`);
    await this.joinedRoom(roomId);
  }

  /** Sends the content as it is, however malformed; encrypted where the room is. */
  async send(roomId: string, content: object, type = "m.room.message"): Promise<string> {
    const room = await this.joinedRoom(roomId);
    const beside = this.tellBeside(room, content);
    if (!room.hasEncryptionStateEvent()) return await this.sendInClear(roomId, { ...content, ...beside }, type);
    await this.learnMembers(room);
    const event = new MatrixEvent({ room_id: roomId, type, content });
    await (this.client.getCrypto() as CryptoBackend).encryptEvent(event, room);
    return await this.sendInClear(roomId, { ...event.getWireContent(), ...beside }, event.getWireType());
  }

  async sendInClear(roomId: string, content: object, type = "m.room.message"): Promise<string> {
    const path = `${roomPath(roomId)}/send/${type}/${randomUUID()}`;
    return (await this.call<{ event_id: string }>("PUT", path, content)).event_id;
  }

  say(roomId: string, body: string, more: object = {}): Promise<string> {
    return this.send(roomId, { ...text(body), ...more });
  }

  sayInThread(roomId: string, rootId: string, body: string): Promise<string> {
    const fallback = { is_falling_back: true, "m.in_reply_to": { event_id: rootId } };
    return this.say(roomId, body, { "m.relates_to": { rel_type: "m.thread", event_id: rootId, ...fallback } });
  }

  /** In clear in any room, as clients do. */
  react(roomId: string, eventId: string, key: string): Promise<string> {
    const content = { "m.relates_to": { rel_type: "m.annotation", event_id: eventId, key } };
    return this.sendInClear(roomId, content, "m.reaction");
  }

  /** To a new text, or to any new content. */
  edit(roomId: string, eventId: string, to: string | object): Promise<string> {
    return this.say(roomId, typeof to === "string" ? `* ${to}` : "* edited", {
      "m.new_content": typeof to === "string" ? text(to) : to,
      "m.relates_to": { rel_type: "m.replace", event_id: eventId },
    });
  }

  async delete(roomId: string, eventId: string): Promise<void> {
    await this.call("PUT", `${roomPath(roomId)}/redact/${encodeURIComponent(eventId)}/${randomUUID()}`);
  }

  /** Encrypted where the room is. The answer is to be spread into a message. */
  async upload(roomId: string, bytes: Uint8Array, type: string): Promise<FileSource> {
    const encrypted = (await this.joinedRoom(roomId)).hasEncryptionStateEvent();
    return await uploadFile(this.client.baseUrl, this.accessToken, bytes, type, encrypted);
  }

  /** The file of a message, checked against its hash and decrypted. */
  download(content: FileSource | IContent): Promise<Buffer> {
    return downloadFile(this.client.baseUrl, this.accessToken, content as FileSource);
  }

  /** What it can read now of the room's latest events, in the server's order. Deleted ones are left out. */
  async events(roomId: string, limit = 1000): Promise<ReadEvent[]> {
    const { chunk } = await this.call<{ chunk: IEvent[] }>("GET", `${roomPath(roomId)}/messages?dir=b&limit=${limit}`);
    const read: ReadEvent[] = [];
    for (const raw of chunk.toReversed()) {
      const event = new MatrixEvent(raw);
      await this.client.decryptEventIfNeeded(event);
      if (event.isRedacted() || event.isDecryptionFailure()) continue;
      const content = event.getOriginalContent();
      read.push({
        id: raw.event_id,
        sender: raw.sender,
        type: event.getType(),
        content,
        encrypted: event.isEncrypted(),
      });
    }
    return read;
  }

  /** The texts of those that are messages. An edit is one of its own. */
  async texts(roomId: string): Promise<string[]> {
    const events = await this.events(roomId);
    return events.filter(({ type }) => type === "m.room.message").map(({ content }) => content.body);
  }

  /** The latest event with this text, or that passes this test, as soon as it can read one. */
  waitFor(roomId: string, wanted: string | ((event: ReadEvent) => boolean), limitMs?: number): Promise<ReadEvent> {
    const matches = typeof wanted === "string" ? (event: ReadEvent) => event.content.body === wanted : wanted;
    const look = async () => (await this.events(roomId, 100)).findLast(matches);
    return until(`${this.username} to read: ${wanted}`, look, limitMs);
  }

  protected joinedRoom(roomId: string): Promise<Room> {
    return until(`${this.username} to be in the room`, () => {
      const room = this.client.getRoom(roomId);
      return room?.getMyMembership() === "join" ? room : undefined;
    });
  }

  /** Who joined a moment ago must get the key too. */
  private async learnMembers(room: Room): Promise<void> {
    await until(`${this.username} to know the members`, async () => {
      const { joined } = await this.call<{ joined: object }>("GET", `${roomPath(room.roomId)}/joined_members`);
      return Object.keys(joined).every((userId) => room.hasMembershipState(userId, "join"));
    });
  }

  private call<Reply>(method: string, path: string, body?: object): Promise<Reply> {
    return callApi<Reply>(this.client.baseUrl, path, { method, token: this.accessToken, body });
  }
}
