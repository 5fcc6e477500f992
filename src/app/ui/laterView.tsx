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
    const { loaded: View, failed, retry } = useView();
    if (View) return <View {...props} />;
    return failed ? <NotLoaded onRetry={retry} /> : waiting;
  }
  return Object.assign(LaterView, { preload: useView.preload });
}

function NotLoaded({ onRetry }: { onRetry(): void }) {
  return (
    <main className="size-full">
      <EmptyState
        icon={WifiOff}
        title={translate("shared.errorScreen.title")}
        description=""
        action={{ label: translate("shared.errorScreen.tryAgain"), onClick: onRetry }}
      />
    </main>
  );
}
