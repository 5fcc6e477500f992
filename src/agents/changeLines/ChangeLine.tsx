import type { ComponentProps, ReactNode } from "react";
import { MemberFace } from "../../model/people/Sender.tsx";

interface ChangeLineProps extends ComponentProps<"div"> {
  roomId: string;
  sender: string;
  /** In a direct chat there are no pictures. */
  inGroup: boolean;
  /** False for lines that go on after another one of the same sender. */
  showPicture: boolean;
  children: ReactNode;
}

/** A message that changed a topic or a goal: who did what, in place of a bubble. */
export function ChangeLine({ roomId, sender, inGroup, showPicture, children, ...rest }: ChangeLineProps) {
  return (
    <div className="change-line" {...rest}>
      {inGroup && (showPicture ? <MemberFace roomId={roomId} userId={sender} size={24} /> : <span className="space" />)}
      <div>{children}</div>
    </div>
  );
}
