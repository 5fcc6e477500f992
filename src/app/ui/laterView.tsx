import { WifiOff } from "lucide-react";
import type { ComponentType, ReactNode } from "react";
import { translate } from "../../text/translate.ts";
import { lazyModule } from "../waiting/lazyModule.ts";
import { EmptyState } from "./EmptyState.tsx";

/** A whole page whose script runs when it is first shown, or with `preload`. */
export function laterView<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  waiting: ReactNode = <main className="size-full" aria-busy />,
) {
  const useView = lazyModule(load);
  function LaterView(props: Props) {
    const { loaded: View, failed } = useView();
    if (View) return <View {...props} />;
    return failed ? <NotLoaded /> : waiting;
  }
  return Object.assign(LaterView, { preload: useView.preload });
}

/** Browsers remember a script that failed for as long as the page lives. */
function NotLoaded() {
  return (
    <main className="size-full">
      <EmptyState
        icon={WifiOff}
        title={translate("shared.errorScreen.title")}
        description=""
        action={{ label: translate("shared.errorScreen.reload"), onClick: () => location.reload() }}
      />
    </main>
  );
}
