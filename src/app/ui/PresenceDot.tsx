import { translate } from "../../text/translate.ts";

interface PresenceDotProps {
  /** Null: not known, so no dot. */
  online: boolean | null;
  /** Of the avatar that the dot sits on. */
  size: number;
  label?: string;
  testId?: string;
}

/** Sits at the foot of an avatar, inside the same positioned box. */
export function PresenceDot({ online, size, label, testId }: PresenceDotProps) {
  if (online === null) return null;
  const text = label || translate(online ? "widgets.avatar.online" : "widgets.avatar.offline");
  const width = dotSize(size);
  return (
    <i
      className="presence"
      style={{ width, height: width }}
      role="img"
      aria-label={text}
      title={text}
      data-online={online}
      data-testid={testId}
    />
  );
}

function dotSize(avatarSize: number): number {
  if (avatarSize > 60) return 16;
  return avatarSize > 36 ? 12 : 10;
}
