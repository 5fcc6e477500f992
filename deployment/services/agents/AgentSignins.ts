import type { InTurn } from "../../../src/app/waiting/oneAfterAnother.ts";
import type { HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { typedUserId } from "../accounts.ts";
import { attemptLimit } from "../attemptLimit.ts";
import { Refusal } from "../refusal.ts";
import { sendToRoom } from "../sendToRoom.ts";
import {
  drawNumber,
  lapsed,
  question,
  questionLimit,
  SIGNIN_RESULT,
  ticket,
  wrongNumber,
} from "../signin/askByNumber.ts";
import type { SigninRequest, SigninRequests } from "../signin/signinRequests.ts";
import { systemRoomOf } from "../signin/systemRoom.ts";
import { isClosed, shutOutComputers } from "./agentAccount.ts";
import { tellOwner } from "./agentChat.ts";
import { type Agent, findAgent, note, ownerOf } from "./register.ts";

/** The register takes an empty value for none, and a computer without a name is a computer all the same. */
const UNNAMED_COMPUTER = " ";

const REQUESTS_PER_CALLER_AND_MINUTE = 60;

const AGENT_REQUEST = "com.wyndlark.agent_signin_request";

/** An agent's computer asks to be let in, and the agent's owner answers. */
export class AgentSignins {
  private readonly homeserver: HomeserverAccess;
  private readonly requests: SigninRequests;
  private readonly inTurn: InTurn;
  private readonly countRequest = attemptLimit(REQUESTS_PER_CALLER_AND_MINUTE);
  private readonly countQuestion = questionLimit();

  constructor(homeserver: HomeserverAccess, requests: SigninRequests, inTurn: InTurn) {
    this.homeserver = homeserver;
    this.requests = requests;
    this.inTurn = inTurn;
  }

  /** Answers for a name that is no agent's like for any other, and as soon, so that it doesn't tell which there are. */
  async ask(typed: string, deviceName: string, caller: string): Promise<object> {
    const userId = typedUserId(typed) ?? typed;
    this.countRequest(caller);
    this.countQuestion(userId, caller);
    const request = this.requests.open(deviceName, caller, { agent: userId });
    const number = drawNumber();
    request.asking = this.inTurn(userId, () => this.askOwner(request, userId, number)).catch((error: unknown) => {
      console.error(`The question for a sign-in of ${userId} wasn't posted: ${error}`);
      request.expiresTs = 0;
    });
    return { ...ticket(request), number };
  }

  /**
   * Asks in the owner's room with the server, where no agent gets: whoever runs it on a lost computer could take the
   * question in its chat back, and so keep it from being moved. Apps that don't know of that read the chat.
   */
  private async askOwner(request: SigninRequest, userId: string, number: number): Promise<void> {
    const agent = await this.livingAgent(userId);
    if (!agent) return;
    const message = question(request, number, "A computer wants to run this agent.");
    const content = { agent: userId, request: message["com.wyndlark.signin_request"] };
    await sendToRoom(this.homeserver, await systemRoomOf(this.homeserver, agent.owner), AGENT_REQUEST, content);
    request.asked = { userId, number };
    request.asked.roomId = await tellOwner(this.homeserver, agent, message).catch((error: unknown) => {
      console.error(`A sign-in of ${userId} isn't asked about in its chat: ${error}`);
      return undefined;
    });
  }

  async answer(sender: string, requestId: unknown, allow: boolean, tapped: unknown): Promise<void> {
    await this.requests.unanswered(requestId)?.asking;
    const { userId, number } = this.requests.unanswered(requestId)?.asked ?? {};
    if (!userId || (await ownerOf(this.homeserver, userId)) !== sender) throw lapsed();
    await this.inTurn(userId, async () => {
      // Another answer may have had its turn meanwhile.
      const request = this.requests.unanswered(requestId);
      if (!request) throw lapsed();
      request.beingAnswered = true;
      try {
        if (allow && tapped !== number) throw wrongNumber();
        if (allow) await this.letIn(userId, request);
      } finally {
        if (!request.answer) this.requests.answer(request, userId, false);
        await this.closeQuestion(sender, userId, request);
        if (request.answer === "denied") await this.askForAnother(userId);
      }
    });
  }

  /**
   * Apps show an agent's newest request only, and none from before one that was answered. Whoever knows the agent's name
   * could so cover the request of its owner's own computer.
   */
  private async askForAnother(userId: string): Promise<void> {
    const waiting = this.requests.latestAsked(userId);
    if (!waiting?.asked) return;
    await this.askOwner(waiting, userId, waiting.asked.number).catch((error: unknown) =>
      console.error(`Another sign-in of ${userId} isn't asked about again: ${error}`),
    );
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

  /** In both places. The answer stands whatever becomes of this, and the owner's other devices drop what lapses. */
  private async closeQuestion(owner: string, userId: string, { id, asked }: SigninRequest): Promise<void> {
    const giveUp = (error: unknown) => console.error(`The end of a sign-in of ${userId} wasn't posted: ${error}`);
    const closeIn = async (roomId: string, as?: string) =>
      sendToRoom(this.homeserver, roomId, SIGNIN_RESULT, { id }, as);
    await systemRoomOf(this.homeserver, owner)
      .then((roomId) => closeIn(roomId))
      .catch(giveUp);
    if (asked?.roomId) await closeIn(asked.roomId, userId).catch(giveUp);
  }

  /** The homeserver lets the services act for a closed account, and even log in to it. */
  private async livingAgent(userId: string): Promise<Agent | undefined> {
    const agent = await findAgent(this.homeserver, userId);
    return agent && !(await isClosed(this.homeserver, userId)) ? agent : undefined;
  }
}
