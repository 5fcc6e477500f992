import type { SsoProvider } from "../../app/session/signIn/accountMemory.ts";
import { OrDivider } from "../frame/OrDivider.tsx";
import { SsoProviderButton } from "./SsoProviderButton.tsx";
import { SSO_PROVIDERS, useSsoProviders } from "./ssoProviders.ts";

interface SsoButtonsProps {
  disabled?: boolean;
  inviteCode?: string;
  divider?: boolean;
  /** Shows no others. */
  only?: SsoProvider[];
  /**
   * Keeps room for all at the top of the page from the start. The server's answer can take a while: then the title makes
   * way for them, and nothing below moves under a finger.
   */
  roomOnTop?: boolean;
}

/** One button for each provider that the server works with; nothing where there is none. */
export function SsoButtons({ disabled, inviteCode, divider = true, only, roomOnTop = false }: SsoButtonsProps) {
  const offered = useSsoProviders();
  const shown = only ? offered.filter((provider) => only.includes(provider)) : offered;
  const missing = roomOnTop ? SSO_PROVIDERS.filter((provider) => !shown.includes(provider)) : [];
  return (
    <>
      {missing.length > 0 && (
        <div className="ways invisible order-first">
          {missing.map((provider) => (
            <span key={provider} className="wide-button" />
          ))}
        </div>
      )}
      {shown.length > 0 && (
        <>
          {divider && <OrDivider />}
          <div className="ways">
            {shown.map((provider) => (
              <SsoProviderButton key={provider} provider={provider} disabled={disabled} inviteCode={inviteCode} />
            ))}
          </div>
        </>
      )}
    </>
  );
}
