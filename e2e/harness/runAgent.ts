/*
 * Signs a scripted agent in from the terminal and plays one exchange with its owner. The sign-in
 * waits for approval in the app, then the agent greets, opens a topic and asks for a decision
 * there. The owner's answer settles the card. An error on the way is printed and ends the process
 * with code 1.
 */
import { buildTopicStart } from "../../src/model/topics/topicContent.ts";
import { cardOf, request } from "../cards/cards.ts";
import { askToSignIn } from "./agentSignin.ts";
import { ScriptedAgent } from "./scriptedAgent.ts";

/**
 * One hour, since a human has to answer.
 */
const ANSWER_LIMIT_MS = 3600_000;

// Runs the scripted agent until Ctrl-C:  node build/run.js e2e/harness/runAgent.ts <address> <agent>
const [address = "", agentId] = process.argv.slice(2);
try {
  // A malformed address gives null here instead of throwing, so it ends in the usage message
  // below. A path is cut off.
  const origin = URL.parse(address)?.origin;
  if (!origin || !agentId) throw new Error("Name the deployment's address and the agent: http://localhost:8008 @scout");
  const { number, session } = await askToSignIn(origin, agentId, "Terminal");
  console.log(`Allow it in the app with the number ${number}.`);
  const agent = await ScriptedAgent.run(origin, await session());
  await agent.say(agent.chatId, "Connected.");
  console.log(`${agent.userId} runs. Ctrl-C ends it.`);
  // Set before the long wait, so Ctrl-C works during it. The process exits even if going offline
  // fails.
  process.once("SIGINT", () => void agent.goOffline().finally(() => process.exit(0)));
  await showWork(agent);
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
}

/** Starts a topic, and asks the owner for a yes in it. */
async function showWork(agent: ScriptedAgent): Promise<void> {
  const { chatId, owner } = agent;
  const rootId = await agent.send(chatId, buildTopicStart("Tidy up the branches", "Two of them were merged long ago."));
  await agent.setStatus(chatId, { state: "working", note: "Tidying up" }, "event");
  const asked = request(
    'Delete the branch "harbour-map"?',
    { userId: owner },
    { details: "git push --delete origin harbour-map" },
  );
  const relation = { "m.relates_to": { rel_type: "m.thread", event_id: rootId } };
  const cardId = await agent.send(chatId, cardOf(asked, relation));
  // Matching the request's ID keeps an answer to an earlier card from counting.
  const response = await agent.waitFor(
    chatId,
    ({ sender, content }) => sender === owner && content["com.wyndlark.response"]?.request_id === asked.id,
    ANSWER_LIMIT_MS,
  );
  const { answer } = response.content["com.wyndlark.response"];
  // Spread after `asked`, so these fields win over its own.
  const settled = { state: "answered", answer, answered_by: owner, answered_at: Date.now() };
  await agent.edit(chatId, cardId, cardOf({ ...asked, ...settled }));
  await agent.setStatus(chatId, { state: "done" }, "event");
}
