/*
 * Shows the tour's current step, which is kept in the onboarding store, and moves it on. From the
 * welcome it goes to the agents tab, then to the button for a new agent, and ends on the page for
 * making one. A side path leads to the chats for users without a tool. Most moves follow from the
 * page's path, so it makes no difference whether the user presses the tour's button or the lit
 * element itself.
 */
import { type ReactNode, useEffect, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { getTeamChatRoomId } from "../../rooms/direct/teamChat.ts";
import { RichText } from "../../text/RichText.tsx";
import { translate } from "../../text/translate.ts";
import { useOnboardingStore } from "./onboardingStore.ts";
import { endTour } from "./saveOnboarding.ts";
import { TourFooter } from "./TourFooter.tsx";
import { TourSpotlight } from "./TourSpotlight.tsx";
import { TourWelcome } from "./TourWelcome.tsx";
import { findVisibleTarget } from "./useTourTarget.ts";

const TEAM_CHAT_CHECK_MS = 500;

/**
 * Escaped because a room ID becomes part of the selector too.
 */
const byTestId = (id: string): string => `[data-testid="${CSS.escape(id)}"]`;

/**
 * The navigation has two possible test IDs, and the first one found on the page is lit.
 */
const AGENTS_TAB = ["bottom-nav-agents", "icon-nav-agents"].map(byTestId);
const ADD_AGENT = [byTestId("button-add-agent")];

/** The tour itself: what it says at each of its steps, and how it follows the user through the pages. */
export function TourSteps() {
  const step = useOnboardingStore((state) => state.step);
  const setStep = useOnboardingStore((state) => state.setStep);
  const navigate = useNavigate();
  const { pathname } = useLocation();

  // Going straight from "agents" to /agents/new passes through both rules: the first sets
  // "new-agent", the effect runs again, and the second ends the tour.
  useEffect(() => {
    if (step === "agents" && pathname.startsWith("/agents")) setStep("new-agent");
    if (step === "new-agent" && pathname === "/agents/new") endTour();
  }, [step, pathname, setStep]);

  // Only navigates. The effect above then changes the step, so a new path here needs a matching
  // rule there.
  const next = (path: string) => ({
    label: translate("auth.onboarding.next"),
    onClick: () => void navigate(path),
    testId: "button-tour-next",
  });
  const skip = { action: translate("auth.onboarding.skipTour"), onAction: endTour, actionTestId: "button-tour-end" };

  if (step === "welcome") return <TourWelcome onSkip={endTour} onStart={() => setStep("agents")} />;
  if (step === "agents") {
    const text = <RichText textKey="auth.onboarding.agents" tags={{ b: <b /> }} />;
    return (
      <TourSpotlight key={step} target={AGENTS_TAB} text={text} testId="tour-agents">
        <TourFooter dots={0} {...skip} next={next("/agents")} />
      </TourSpotlight>
    );
  }
  if (step === "new-agent") {
    return (
      <TourSpotlight key={step} target={ADD_AGENT} text={translate("auth.onboarding.newAgent")} testId="tour-new-agent">
        <button
          type="button"
          className="aside"
          onClick={() => {
            // Set by hand, as no rule in the effect leads to this step.
            setStep("no-tool");
            void navigate("/chats");
          }}
          data-testid="button-tour-no-tool"
        >
          {translate("auth.onboarding.noTool.button")}
        </button>
        <TourFooter dots={1} {...skip} next={next("/agents/new")} />
      </TourSpotlight>
    );
  }
  // With no step set, this is false and nothing is drawn.
  return step === "no-tool" && <TourNoToolStep />;
}

/** For whoever has no tool to run an agent with: the chats, and whom to ask. */
function TourNoToolStep(): ReactNode {
  const row = useTeamChatRow();
  // Without a row there is no target, and the text leaves out the part about questions. When the
  // row appears, the new key mounts the spotlight afresh.
  return (
    <TourSpotlight
      key={row}
      target={row ? [row] : []}
      text={
        <>
          {translate("auth.onboarding.noTool.chat")}
          {row && " "}
          {row && <RichText textKey="auth.onboarding.noTool.questions" tags={{ b: <b /> }} />}
        </>
      }
      testId="tour-no-tool"
    >
      <TourFooter
        dots={2}
        action={translate("auth.onboarding.done")}
        onAction={endTour}
        actionTestId="button-tour-end"
      />
    </TourSpotlight>
  );
}

/** The selector of the team chat's row, while the chat list shows one: it comes some seconds after the first start. */
function useTeamChatRow(): string | undefined {
  const [row, setRow] = useState(findTeamChatRow);
  useEffect(() => {
    // Keeps checking while the step is shown, so a row that goes away is noticed too. The same
    // selector twice causes no new render, since strings compare by value.
    const timer = setInterval(() => setRow(findTeamChatRow()), TEAM_CHAT_CHECK_MS);
    return () => clearInterval(timer);
  }, []);
  return row;
}

function findTeamChatRow(): string | undefined {
  const roomId = getTeamChatRoomId();
  const selector = roomId && byTestId(`room-${roomId}`);
  // Knowing the room isn't enough: its row must also be visible, or there would be nothing to
  // light up.
  return selector && findVisibleTarget([selector]) ? selector : undefined;
}
