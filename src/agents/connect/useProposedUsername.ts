import { useEffect, useState } from "react";
import { proposeAgentUsername } from "../../app/client/agentsApi.ts";
import { getClient } from "../../app/client/clientState.ts";

const TYPING_PAUSE_MS = 300;

/** The username that a new agent of this name would get, without the at sign. Empty until the directory has said so. */
export function useProposedUsername(name: string): string {
  const wanted = name.trim();
  const [proposed, setProposed] = useState({ name: "", username: "" });

  useEffect(() => {
    if (!wanted) return undefined;
    let current = true;
    const timer = setTimeout(() => {
      const client = getClient();
      if (!client) return;
      // Only a preview: without it the agent can be made all the same.
      proposeAgentUsername(client, wanted).then(
        (username) => current && setProposed({ name: wanted, username }),
        () => {},
      );
    }, TYPING_PAUSE_MS);
    return () => {
      current = false;
      clearTimeout(timer);
    };
  }, [wanted]);

  return wanted && proposed.name === wanted ? proposed.username : "";
}
