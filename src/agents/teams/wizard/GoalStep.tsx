/*
 * Draws the first step of the wizard, which asks for the goal and the name of a team and shows the
 * shapes it can start from. The step keeps no state: each change goes up through a callback and
 * comes back as a prop. The shapes are only shown; no click on them is handled and no choice is
 * reported.
 */
import { classNames } from "../../../app/ui/classNames.ts";
import { LabeledInput } from "../../../app/ui/settings/LabeledInput.tsx";
import { LabeledTextArea } from "../../../app/ui/settings/LabeledTextArea.tsx";
import { SectionCaption } from "../../../app/ui/settings/SettingsRow.tsx";
import { StatusPill } from "../../../app/ui/settings/StatusPill.tsx";
import { canNameTeam, TEAM_GOAL_MAX_CHARS, TEAM_NAME_MAX_CHARS } from "../../../model/teams/teamRecord.ts";
import { translate } from "../../../text/translate.ts";
import { type WizardFrame, WizardStep } from "./WizardStep.tsx";

/**
 * Each name is part of a translation key, so a new shape needs a title and a body under
 * agents.newTeam.shapes. With "as const" the names stay literal types, from which the type of
 * those keys is built.
 */
const SHAPES = ["buildQa", "researchWrite", "scratch"] as const;

interface GoalStepProps {
  frame: WizardFrame;
  goal: string;
  name: string;
  onGoal(goal: string): void;
  onName(name: string): void;
  /**
   * Passes nothing, since the parent holds the goal and the name already.
   */
  onNext(): void;
}

export function GoalStep({ frame, goal, name, onGoal, onName, onNext }: GoalStepProps) {
  // The button looks at both fields, because canNameTeam gets the name and the goal together. The
  // limits on length come from the module of the team record, where canNameTeam is from as well.
  return (
    <WizardStep
      {...frame}
      step={1}
      title={translate("agents.newTeam.goalTitle")}
      button={{ label: translate("agents.newTeam.next"), onClick: onNext, disabled: !canNameTeam(name, goal) }}
    >
      <LabeledTextArea
        label={translate("agents.newTeam.goal")}
        value={goal}
        onChange={onGoal}
        max={TEAM_GOAL_MAX_CHARS}
        placeholder={translate("agents.newTeam.goalPlaceholder")}
      />
      <LabeledInput
        id="team-name"
        label={translate("agents.newTeam.name")}
        value={name}
        onChange={onName}
        max={TEAM_NAME_MAX_CHARS}
        placeholder={translate("agents.newTeam.namePlaceholder")}
        autoComplete="off"
      />
      <div>
        <SectionCaption className="mx-0">{translate("agents.newTeam.startFrom")}</SectionCaption>
        <ul className="grid gap-2">
          {SHAPES.map((shape) => (
            <ShapeCard key={shape} shape={shape} ready={shape === "buildQa"} />
          ))}
        </ul>
      </div>
    </WizardStep>
  );
}

/**
 * One flag decides the look, aria-disabled and the note at the end, so these can't disagree. It is
 * true for buildQa alone: researchWrite and scratch appear as disabled, with the "later" text.
 */
function ShapeCard({ shape, ready }: { shape: (typeof SHAPES)[number]; ready: boolean }) {
  return (
    <li className={classNames("shape-card", ready && "chosen")} aria-disabled={!ready}>
      <span className="min-w-0 flex-1">
        <b>{translate(`agents.newTeam.shapes.${shape}.title`)}</b>
        <small>{translate(`agents.newTeam.shapes.${shape}.body`)}</small>
      </span>
      {ready ? (
        <StatusPill tone="ok">{translate("agents.newTeam.shapes.ready")}</StatusPill>
      ) : (
        <small>{translate("agents.newTeam.shapes.later")}</small>
      )}
    </li>
  );
}
