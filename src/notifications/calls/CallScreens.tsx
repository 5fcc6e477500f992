/*
 * Puts the call's views on the page for as long as the store holds a call, and loads their code on
 * demand. While the two screens load nothing is drawn, though the call itself already runs. If
 * loading fails, a dialog takes their place, and its two ways out are hanging up and reloading the
 * page.
 */
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import { useCallBars } from "../../app/ui/overlay/useCallBars.ts";
import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { translate } from "../../text/translate.ts";
import { useCallStore } from "./callStore.ts";

const useScreens = lazyModule(async () => {
  const [{ IncomingCallModal }, { ActiveCallScreen }] = await Promise.all([
    import("./screens/IncomingCallModal.tsx"),
    import("./screens/ActiveCallScreen.tsx"),
  ]);
  return { IncomingCallModal, ActiveCallScreen };
});

/** Whatever shows and sounds of a call, over the whole page. */
export function CallScreens() {
  // Selects a boolean instead of the call, so a change of state within one call doesn't render
  // this component again.
  const hasCall = useCallStore((state) => state.activeCall !== null);
  return hasCall ? <Screens /> : null;
}

function Screens() {
  const { loaded, failed } = useScreens();
  // Stands before the early returns because React needs the same hooks in the same order on every
  // render.
  useCallBars(true);
  if (failed) return <NoScreens />;
  if (!loaded) return null;
  const { IncomingCallModal, ActiveCallScreen } = loaded;
  return (
    <>
      <IncomingCallModal />
      <ActiveCallScreen />
    </>
  );
}

/** Nobody is to be in a call that they can't end. */
function NoScreens() {
  const endCall = useCallStore((state) => state.endCall);
  return (
    <ConfirmDialog
      open
      onClose={() => {}}
      title={translate("shared.errorScreen.title")}
      actions={
        <>
          <ActionButton tone="danger-quiet" onClick={endCall}>
            {translate("widgets.call.end")}
          </ActionButton>
          <ActionButton tone="primary" onClick={() => location.reload()}>
            {translate("shared.errorScreen.reload")}
          </ActionButton>
        </>
      }
    />
  );
}
