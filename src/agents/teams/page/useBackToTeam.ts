import { useLocation, useNavigate } from "react-router";
import { isRecord } from "../../../app/values/isRecord.ts";
import { teamPath } from "../../agentPaths.ts";

/** Goes with the way from a team's page to one that belongs to it. */
export const fromTeam = (roomId: string) => ({ state: { fromTeam: roomId } });

/** The way back to a team's page: in the history if that leads there, so that the page isn't in it twice. */
export function useBackToTeam(roomId: string): () => void {
  const navigate = useNavigate();
  const { state } = useLocation();
  const cameFromTeam = isRecord(state) && state.fromTeam === roomId;
  return () => void (cameFromTeam ? navigate(-1) : navigate(teamPath(roomId), { replace: true }));
}
