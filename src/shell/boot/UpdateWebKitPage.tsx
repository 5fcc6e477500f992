import { AppLogo } from "../../app/ui/auth/AppLogo.tsx";
import { RichText } from "../../text/RichText.tsx";
import { translate } from "../../text/translate.ts";
import type { OutdatedWebKit } from "./webkitGate.ts";

/** In place of the app where the browser's engine is too old for it. The only way on is an update. */
export function UpdateWebKitPage({ tooOld }: { tooOld: OutdatedWebKit }) {
  const { kind, version } = tooOld;
  return (
    <main
      className="dark grid min-h-full place-items-center bg-night px-safe pt-safe pb-safe text-text"
      data-testid="update-webkit-page"
    >
      {/* 360 pixels and a margin on both sides. */}
      <div className="grid max-w-100 justify-items-center gap-4 p-5 text-center text-balance">
        <AppLogo size={64} />
        <h1 className="type-title">{translate(`auth.updateWebKit.${kind}Title`)}</h1>
        <p className="text-dimmed">{translate(`auth.updateWebKit.${kind}Body`, { version })}</p>
        {kind === "ios" && (
          <p className="w-full rounded-card border border-border bg-surface p-4">
            <RichText textKey="auth.updateWebKit.iosPath" tags={{ b: <b /> }} />
          </p>
        )}
        <button
          type="button"
          className="wide-button mt-2"
          data-testid="button-updated-webkit"
          onClick={() => location.reload()}
        >
          {translate("auth.updateWebKit.done")}
        </button>
      </div>
    </main>
  );
}
