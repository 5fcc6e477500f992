import type { ComponentType } from "react";
import { useEscapeGoesBack } from "../useEscapeGoesBack.ts";

interface ProfileProps {
  userId: string;
  /** Only of a group. */
  roomId?: string;
  onLeave(): void;
}

/** What shows one person; the contacts have it. */
export type ProfileView = ComponentType<ProfileProps & { back: { to: "Members"; go(): void } }>;

/** A member's profile inside a chat's settings. */
export function MemberPage({ onBack, Profile, ...props }: ProfileProps & { onBack(): void; Profile: ProfileView }) {
  useEscapeGoesBack(onBack);
  return <Profile {...props} back={{ to: "Members", go: onBack }} />;
}
