import { askToSignIn } from "./agentSignin.ts";
import { ScriptedAgent } from "./scriptedAgent.ts";

// Runs the scripted agent until Ctrl-C:  node build/run.js e2e/harness/runAgent.ts <address> <agent>
const [address = "", agentId] = process.argv.slice(2);
try {
  const origin = URL.parse(address)?.origin;
  if (!origin || !agentId) throw new Error("Name the deployment's address and the agent: http://localhost:8008 @scout");
  const { number, session } = await askToSignIn(origin, agentId, "Terminal");
  console.log(`Allow it in the app with the number ${number}.`);
  const agent = await ScriptedAgent.run(origin, await session());
  await agent.say(agent.chatId, "Connected.");
  console.log(`${agent.userId} runs. Ctrl-C ends it.`);
  process.once("SIGINT", () => void agent.goOffline().finally(() => process.exit(0)));
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
}
