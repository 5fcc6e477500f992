import { File } from "lucide-react";
import { translate } from "../../text/translate.ts";
import type { SharedContent } from "./shareStore.ts";

export function ShareSummary({ shared: { files, text } }: { shared: SharedContent }) {
  const [first, ...others] = files;
  return (
    <div className="share-what" data-testid="share-what">
      {first && (
        <p className="flex items-center gap-2">
          <File className="icon s16" aria-hidden />
          <span className="cut">{first.name}</span>
          {others.length > 0 && (
            <span className="flex-none">{translate("share.andMore", { count: others.length })}</span>
          )}
        </p>
      )}
      {/* With files too: any site can hand a text in, and none is to go out under the user's name unseen. */}
      {text.trim() && <p className="line-clamp-3">{text}</p>}
    </div>
  );
}
