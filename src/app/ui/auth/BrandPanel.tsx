import type { ReactNode } from "react";
import { translate } from "../../../text/translate.ts";
import { AppLogo } from "./AppLogo.tsx";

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
      <path
        d="M50 7 90 33 75 82H25L10 33ZM50 50V7M50 50 90 33M50 50 75 82M50 50 25 82M50 50 10 33"
        fill="none"
        stroke="#c9b2fd"
        strokeWidth=".3"
      />
      <g fill="#8f6bea">
        <circle cx="50" cy="50" r="4" />
        <circle cx="50" cy="7" r="2.6" />
        <circle cx="90" cy="33" r="2.6" />
        <circle cx="10" cy="33" r="2.6" />
        <circle cx="75" cy="82" r="1.8" />
        <circle cx="25" cy="82" r="1.8" />
      </g>
    </svg>
  );
}
