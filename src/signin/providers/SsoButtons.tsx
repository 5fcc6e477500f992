import type { SsoProvider } from "../../app/session/signIn/accountMemory.ts";
import { OrDivider } from "../frame/OrDivider.tsx";
import { SsoProviderButton } from "./SsoProviderButton.tsx";
import { useSsoProviders } from "./ssoProviders.ts";

interface SsoButtonsProps {
  disabled?: boolean;
  inviteCode?: string;
  divider?: boolean;
  /** Shows no others. */
  only?: SsoProvider[];
}

/** One button for each provider that the server works with; nothing where there is none. */
export function SsoButtons({ disabled, inviteCode, divider = true, only }: SsoButtonsProps) {
  const offered = useSsoProviders();
  const shown = only ? offered.filter((provider) => only.includes(provider)) : offered;
  if (shown.length === 0) return null;
  return (
    <>
      {divider && <OrDivider />}
      <div className="ways">
        {shown.map((provider) => (
          <SsoProviderButton key={provider} provider={provider} disabled={disabled} inviteCode={inviteCode} />
        ))}
      </div>
    </>
  );
}
