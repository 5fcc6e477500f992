/*
 * Puts together the logo and name, a tagline over a sample chat of three messages, and a footer,
 * with the mark drawn once more as decoration. The tagline and the chat are hidden from assistive
 * technology, so the sample isn't read out as real messages.
 */
import type { ReactNode } from "react";
import { translate } from "../../../text/translate.ts";
import { AppLogo, MarkDrawing } from "./AppLogo.tsx";

/** What Wyndlark is, told beside the forms of the signed-out screens. */
export function BrandPanel() {
  return (
    <aside className="brand" data-testid="auth-brand-panel">
      <Sky />
      <h1 className="top">
        <AppLogo size={24} />
        <span className="word">wyndlark</span>
      </h1>
      <div aria-hidden="true">
        <p className="tagline">{translate("auth.brand.tagline")}</p>
        <div className="sample">
          <BrandBubble own>{translate("auth.brand.preview.ask")}</BrandBubble>
          <BrandBubble sender="Wren 2" agent>
            {translate("auth.brand.preview.agentReply")}
          </BrandBubble>
          <BrandBubble sender="Jonas">{translate("auth.brand.preview.teamReply")}</BrandBubble>
        </div>
      </div>
      <p className="foot">{translate("auth.brand.footer")}</p>
    </aside>
  );
}

interface BrandBubbleProps {
  children: ReactNode;
  own?: boolean;
  /**
   * Without a sender there is no name line, and the agent badge, which sits in it, doesn't show
   * either.
   */
  sender?: string;
  agent?: boolean;
}

function BrandBubble({ children, own = false, sender, agent = false }: BrandBubbleProps) {
  return (
    <div className={own ? "said own" : "said"}>
      {sender && (
        <p className="sender">
          {sender}
          {agent && <span className="outlined">{translate("auth.brand.agentBadge")}</span>}
        </p>
      )}
      <p className="bubble">{children}</p>
    </div>
  );
}

/** The logo as a constellation in the panel's corner. */
function Sky() {
  return (
    <svg className="sky" viewBox="-4 -8 104 98" aria-hidden="true">
      <MarkDrawing lines="#c9b2fd" lineWidth={0.3} dots="#8f6bea" radii={[4, 2.6, 1.8]} />
    </svg>
  );
}
