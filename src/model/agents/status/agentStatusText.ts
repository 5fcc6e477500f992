import { formatRowTime } from "../../../app/values/formatRowTime.ts";
import { translate } from "../../../text/translate.ts";
import type { AgentStatus } from "./agentStatus.ts";

export function agentStatusText(status: AgentStatus): string {
  switch (status.kind) {
    case "working":
      return status.note
        ? translate("widgets.agentStatus.workingOn", { note: status.note })
        : translate("widgets.agentStatus.working");
    case "waiting":
      return translate("widgets.agentStatus.waitingFor", { who: status.who || translate("widgets.agentStatus.you") });
    case "done":
      return status.note
        ? translate("widgets.agentStatus.doneWith", { note: status.note })
        : translate("widgets.agentStatus.done");
    case "idle":
      return translate("widgets.agentStatus.idle");
    case "offline":
      return status.since === undefined
        ? translate("widgets.agentStatus.offline")
        : translate("widgets.agentStatus.offlineSince", { time: formatRowTime(status.since) });
  }
}
