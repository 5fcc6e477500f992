/*
 * Writes the numbered steps that a coding tool follows to connect an agent, or to move it from
 * another chat. The install address decides the connector's name, and that name goes into both the
 * install and the run step, so the two can't disagree.
 */
import { APP_CONFIG } from "../../app/config.ts";
import { parseUrl } from "../../app/links/parseUrl.ts";
import { stripServerName } from "../../app/ui/stripServerName.ts";

/** What the user pastes into a coding tool. The tool reads it, so it's English in every language of the app. */
export function getAgentConnectInstructions(agentId: string, move = false): string {
  return buildConnectInstructions(agentId, APP_CONFIG.cliInstallUrl, move);
}

/**
 * Takes the install address as a parameter, apart from the configuration, so the text can be built
 * for any address.
 */
export function buildConnectInstructions(agentId: string, installUrl: string, move: boolean): string {
  const agent = stripServerName(agentId);
  const cli = cliNameForInstallUrl(installUrl);
  const install = `1. Check whether ${cli} is installed (command -v ${cli}, or ~/.local/bin/${cli}). Only if it isn't, install it: curl -fsSL ${installUrl} | sh`;
  const run = `2. Run: ${cli} connect ${agent}${move ? " --move" : ""} (it works out whether this chat is Codex or Claude Code; in another tool, ${cli} help integrate says how to wire it in)`;
  const end =
    "5. Tell me when it's ready. Approvals on my phone are optional and can come later: just tell me what it says about them.";
  // Both variants share steps 1, 2 and 5 and have six lines. They differ in whether the user has
  // already agreed to the move: with `move` the tool is told not to ask again, without it to ask
  // before taking the agent from another chat.
  const lines = move
    ? [
        `Move ${agent} to this chat: from now on it works here, not in the chat it's in now.`,
        install,
        run,
        `3. If it shows a number, tell me, so I can choose it in Wyndlark and tap Allow. On a computer where ${agent} already runs, there's no number.`,
        `4. Then finish what it says, so this chat keeps hearing my messages. I've already chosen to move ${agent} here, so don't ask me again.`,
        end,
      ]
    : [
        `Connect this chat to Wyndlark as ${agent}.`,
        install,
        run,
        "3. Tell me the number it shows, so I can choose it in Wyndlark and tap Allow.",
        `4. Then finish what it says, so this chat keeps hearing my messages. If ${agent} is already connected to another chat, ask me before moving it here.`,
        end,
      ];
  return lines.join("\n");
}

/** Builds for trying things out have a connector of their own, so that both can be on one computer. */
export function cliNameForInstallUrl(installUrl: string): string {
  // `host` includes a port. With chat.example as the production host, chat.example:8443 is another
  // host and gives the -dev name. An address that yields no host gives the production name.
  const host = parseUrl(installUrl)?.host;
  return host === undefined || host === APP_CONFIG.productionHost ? "wyndlark-cli" : "wyndlark-cli-dev";
}
