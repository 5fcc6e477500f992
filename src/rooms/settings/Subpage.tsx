import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { translate } from "../../text/translate.ts";
import { useEscapeGoesBack } from "./useEscapeGoesBack.ts";

interface SubpageProps {
  title: string;
  /** There is no way back meanwhile. */
  busy?: boolean;
  onBack(): void;
  children: ReactNode;
}

/** The frame of a page behind the main page of a chat's settings. */
export function Subpage({ title, busy = false, onBack, children }: SubpageProps) {
  useEscapeGoesBack(() => busy || onBack());
  return (
    <>
      <header className="panel-head">
        <IconButton icon={ArrowLeft} label={translate("chats.back")} disabled={busy} onClick={onBack} />
        <h2>{title}</h2>
      </header>
      <div className="page stacked">{children}</div>
    </>
  );
}
