import { queryOptions } from "@tanstack/react-query";
import { requireClient } from "../../app/client/requireClient.ts";

/** The name and picture that somebody has on their server, for those whom no room tells of. */
export const profileOf = (userId: string) =>
  queryOptions({
    queryKey: ["profile", userId],
    async queryFn() {
      const { displayname: name, avatar_url: avatarUrl } = await requireClient().getProfileInfo(userId);
      return { name: typeof name === "string" ? name : "", avatarUrl };
    },
  });
