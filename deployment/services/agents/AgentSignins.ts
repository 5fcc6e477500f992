import type { InTurn } from "../../../src/app/waiting/oneAfterAnother.ts";
import type { HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { attemptLimit } from "../attemptLimit.ts";
import { Refusal } from "../refusal.ts";
import { sendToRoom } from "../sendToRoom.ts";
import { drawNumber, lapsed, question, SIGNIN_RESULT, ticket, wrongNumber } from "../signin/askByNumber.ts";
import type { SigninRequest, SigninRequests } from "../signin/signinRequests.ts";
import { isClosed, shutOutComputers } from "./agentAccount.ts";
import { tellOwner } from "./agentChat.ts";
import { type Agent, findAgent, note, ownerOf } from "./register.ts";
import { userIdOf } from "./usernames.ts";

/** The register takes an empty value for none, and a computer without a name is a computer all the same. */
const UNNAMED_COMPUTER = " ";

/** An agent's computer asks to be let in, and the agent's owner answers. */
export class AgentSignins {
  private readonly homeserver: HomeserverAccess;
  private readonly requests: SigninRequests;
  private readonly inTurn: InTurn;
  // The caller's own share counts first, so that one stranger can't use up an agent's.
  private readonly countForCaller = attemptLimit(60);
  private readonly countForCallerAndAgent = attemptLimit(5);
  private readonly countForAgent = attemptLimit(10);

  constructor(homeserver: HomeserverAccess, requests: SigninRequests, inTurn: InTurn) {
    this.homeserver = homeserver;
    this.requests = requests;
    this.inTurn = inTurn;
  }

  /** Answers for a name that is no agent's like for any other, so that it doesn't tell which there are. */
  async ask(typed: string, deviceName: string, caller: string): Promise<object> {
    const name = typed.trim().toLowerCase().replace(/^@/, "");
    const userId = name.includes(":") ? `@${name}` : userIdOf(name);
    this.countForCaller(caller);
    this.countForCallerAndAgent(`${caller} ${userId}`);
    this.countForAgent(userId);
    const number = drawNumber();
    const request = this.requests.open(deviceName, caller);
    await this.inTurn(userId, async () => {
      const agent = await this.livingAgent(userId);
      if (!agent) return;
      request.asked = { userId, number };
      const body = `${deviceName || "A computer"} wants to run this agent.`;
      request.asked.roomId = await tellOwner(this.homeserver, agent, question(request, number, body));
    });
    return { ...ticket(request), number };
  }

  async answer(sender: string, requestId: unknown, allow: boolean, tapped: unknown): Promise<void> {
    const { userId, number } = this.requests.unanswered(requestId)?.asked ?? {};
    if (!userId || (await ownerOf(this.homeserver, userId)) !== sender) throw lapsed();
    await this.inTurn(userId, async () => {
      // Another answer may have had its turn meanwhile.
      const request = this.requests.unanswered(requestId);
      const roomId = request?.asked?.roomId;
      if (!request || !roomId) throw lapsed();
      request.beingAnswered = true;
      try {
        if (allow && tapped !== number) throw wrongNumber();
        if (allow) await this.letIn(userId, request);
      } finally {
        if (!request.answer) this.requests.answer(request, userId, false);
        await this.closeQuestion(userId, roomId, request);
      }
    });
  }

  /** The computer is noted last: it is what the owner sees, and is to be true when it shows. */
  private async letIn(userId: string, request: SigninRequest): Promise<void> {
    const agent = await this.livingAgent(userId);
    if (!agent) throw lapsed();
    const noteComputer = () => note(this.homeserver, agent, "computer", request.deviceName.trim() || UNNAMED_COMPUTER);
    await note(this.homeserver, agent, "signin", request.id);
    await shutOutComputers(this.homeserver, userId);
    await noteComputer();
    this.requests.answer(request, userId, true, async () => {
      if ((await this.livingAgent(userId))?.signin !== request.id) {
        throw new Refusal(403, "M_FORBIDDEN", "The agent was moved or deleted after this sign-in was allowed.");
      }
      // An answer at another front may have crossed this one. An unchanged fact costs no event.
      await noteComputer();
    });
  }

  private async closeQuestion(userId: string, roomId: string, { id }: SigninRequest): Promise<void> {
    // The answer stands whatever becomes of this, and the owner's other devices drop the question when it lapses.
    await sendToRoom(this.homeserver, roomId, SIGNIN_RESULT, { id }, userId).catch((error: unknown) =>
      console.error(`The end of a sign-in of ${userId} wasn't posted: ${error}`),
    );
  }

  /** The homeserver lets the services act for a closed account, and even log in to it. */
  private async livingAgent(userId: string): Promise<Agent | undefined> {
    const agent = await findAgent(this.homeserver, userId);
    return agent && !(await isClosed(this.homeserver, userId)) ? agent : undefined;
  }
}
