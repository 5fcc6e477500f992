import { EventType, type Room, RoomEvent, SetPresence } from "matrix-js-sdk";
import { type Account, callApi } from "./accounts.ts";
import { cryptoOf, regainKeys, setUpKeys, untilBackedUp } from "./agentKeys.ts";
import { callDirectory } from "./directory.ts";
import { Peer } from "./peer.ts";
import { startPeerClient, until } from "./peerClient.ts";
import { roomPath } from "./room.ts";

const STATUS = "com.wyndlark.agent_status";

/** An agent on a computer: a peer that has an owner. It sends, edits, deletes and waits as any peer does. */
export class ScriptedAgent extends Peer {
  owner = "";
  /** Its direct chat with the owner. */
  chatId = "";

  /** Runs on the session of an allowed sign-in, and has its keys when it is handed over. */
  static async run(frontOrigin: string, session: Account, homeserverUrl = frontOrigin): Promise<ScriptedAgent> {
    const { owner } = await callDirectory(frontOrigin, "info", { user_id: session.userId }, session);
    const agent = new ScriptedAgent(session, await startPeerClient(homeserverUrl, session, false));
    try {
      agent.owner = owner;
      agent.followInvitations();
      await agent.getKeys();
      return agent;
    } catch (error) {
      agent.stop();
      throw error;
    }
  }

  /** As room state, which takes the right to it, or as an event in clear. */
  async setStatus(roomId: string, status: object, form: "state" | "event" = "state"): Promise<void> {
    await this.joinedRoom(roomId);
    if (form === "event") await this.sendInClear(roomId, status, STATUS);
    else await this.put(`${roomPath(roomId)}/state/${STATUS}/${encodeURIComponent(this.userId)}`, status);
  }

  /** For before a move: what isn't in the backup by then is lost with this device. */
  backedUp(): Promise<void> {
    return untilBackedUp(this);
  }

  /** Stops for good, and says so: the server would take half a minute to notice. */
  async goOffline(): Promise<void> {
    this.stop();
    await this.put(`/presence/${encodeURIComponent(this.userId)}/status`, { presence: SetPresence.Offline });
  }

  private followInvitations(): void {
    const look = (room: Room) => {
      const inviter = room.getMember(this.userId)?.events.member?.getSender();
      if (room.getMyMembership() !== "invite" || inviter !== this.owner) return;
      // The invitation can be withdrawn, or the agent stopped, before it is through.
      this.client.joinRoom(room.roomId).catch((error: unknown) => console.warn(`${this.username}: ${error}`));
    };
    this.client.on(RoomEvent.MyMembership, look);
    this.client.getRooms().forEach(look);
  }

  private async getKeys(): Promise<void> {
    this.chatId = (await until(`the owner of ${this.username} in its chat`, () => this.findChat())).roomId;
    const backup = await cryptoOf(this).getKeyBackupInfo();
    if (backup?.version) await regainKeys(this, this.chatId, this.owner, backup.version);
    else await setUpKeys(this, this.chatId);
  }

  private findChat(): Room | undefined {
    return this.client.getRooms().find((room) => {
      const madeByMe = room.getCreator() === this.userId && room.getMyMembership() === "join";
      const owner = room.currentState.getStateEvents(EventType.RoomMember, this.owner)?.getContent();
      return madeByMe && owner?.membership === "join" && room.hasEncryptionStateEvent();
    });
  }

  private async put(path: string, body: object): Promise<void> {
    await callApi(this.client.baseUrl, path, { method: "PUT", token: this.accessToken, body });
  }
}
