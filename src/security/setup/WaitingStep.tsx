/*
 * Shows three start-up rows, of which the active one carries a progress bar, and adds a box with
 * ways out once useSlow reports a long wait. Progress is only read here, from useSetupProgress and
 * the session store; nothing on this screen drives the start. The way out depends on the current
 * step, because a backup in the making must not be cut short.
 */
import { Check } from "lucide-react";
import type { ReactNode } from "react";
import { useNavigate } from "react-router";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { AuthButton } from "../../app/ui/auth/AuthButton.tsx";
import { BrandHeader } from "../../app/ui/auth/BrandHeader.tsx";
import { useWideLayout } from "../../app/ui/auth/useWideLayout.ts";
import { classNames } from "../../app/ui/classNames.ts";
import { useSlow } from "../../app/waiting/useSlow.ts";
import { translate } from "../../text/translate.ts";
import { goToChats, signOutFromSetup, skipSetup } from "./leaveSetup.ts";
import { useSetupProgress } from "./setupProgress.ts";
import { useSetupStore } from "./setupStore.ts";

/** Shows how far the start of this device has come, with ways out when it takes long. */
export function WaitingStep() {
  const wide = useWideLayout();
  const slow = useSlow(true);
  return (
    <div className="grid gap-5" data-testid="secure-session-progress" aria-live="polite">
      {!wide && <BrandHeader />}
      <ProgressList />
      {slow && <SlowBox />}
    </div>
  );
}

function ProgressList() {
  // done is read by row number and active is compared with it, so the order of rows below must
  // match the order that useSetupProgress uses.
  const { done, active } = useSetupProgress();
  const loading = useSessionStore((state) => state.wasmLoadProgress);
  const rows = ["auth.login.signingIn", "auth.setup.steps.preparing", "auth.setup.steps.loading"] as const;
  // Only the middle row can show a measured bar, and only while wasmLoadProgress is set. A
  // progress of 42.6 gives the text 43% and a bar 42.6% wide. In the other cases the bar is the
  // endless one, without a width. A missing entry in done counts as not done.
  return (
    <div className="steps">
      {rows.map((text, row) => (
        <ProgressRow key={text} done={done[row] ?? false} active={row === active} text={translate(text)}>
          {row === 1 && loading && (
            <p className="line">
              <span>{translate("auth.setup.steps.firstTime")}</span>
              <span>{Math.round(loading.progress)}%</span>
            </p>
          )}
          <div className={row === 1 && loading ? "track" : "endless track"}>
            <i style={row === 1 && loading ? { width: `${loading.progress}%` } : undefined} />
          </div>
        </ProgressRow>
      ))}
    </div>
  );
}

interface ProgressRowProps {
  done: boolean;
  active: boolean;
  text: string;
  /** Shown while the row is the active one. */
  children: ReactNode;
}

/**
 * The done and active classes are set independently. With active at 1 and done holding just one
 * true, row 0 has a tick, row 1 shows its children, and row 2 is plain.
 */
function ProgressRow({ done, active, text, children }: ProgressRowProps) {
  return (
    <div className={classNames("step", done && "done", active && "active")}>
      <span className="ring">{done && <Check className="icon s14" aria-hidden />}</span>
      {text}
      {active && <div className="progress">{children}</div>}
    </div>
  );
}

function SlowBox() {
  const navigate = useNavigate();
  // The step "auto" is the one in which runAutomaticSetup works. It runs in this page's memory, so
  // then the chats are opened through the router, which keeps the page alive.
  const makingBackup = useSetupStore(({ step }) => step === "auto");
  // A new page frees a start that hangs, but would break off the backup that is being made.
  const openChats = () => (makingBackup ? goToChats(navigate) : skipSetup());
  return (
    <div className="grid gap-2">
      <section className="grid gap-3 rounded-card border border-border bg-pane p-4">
        <div>
          <h2 className="type-name">{translate("auth.setup.slowTitle")}</h2>
          <p className="mt-1 text-dimmed">{translate("auth.setup.slowBody")}</p>
        </div>
        <AuthButton tone="secondary" onClick={openChats} data-testid="button-checking-continue">
          {translate("auth.setup.openNow")}
        </AuthButton>
      </section>
      <button
        type="button"
        className="text-button"
        onClick={() => void signOutFromSetup(navigate)}
        data-testid="button-checking-sign-out"
      >
        {translate("auth.setup.signOut")}
      </button>
    </div>
  );
}
