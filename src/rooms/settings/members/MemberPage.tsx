import { ContactDetail } from "../../../people/contacts/detail/ContactDetail.tsx";
import { useEscapeGoesBack } from "../useEscapeGoesBack.ts";

interface MemberPageProps {
  userId: string;
  /** Only of a group. */
  roomId?: string;
  onBack(): void;
  onLeave(): void;
}

/** A member's profile inside a chat's settings. */
export function MemberPage({ onBack, ...detail }: MemberPageProps) {
  useEscapeGoesBack(onBack);
  return <ContactDetail {...detail} back={{ to: "Members", go: onBack }} />;
}
