/*
 * Lets the user choose which warm-up messages the new team gets, then hands the choice to the
 * wizard as a set. The two ticks are local state, so they last through a failed start while this
 * step stays mounted. Sending, skipping what was sent before and ending the set-up all happen
 * behind onStart.
 */
import { useState } from "react";
import { translate } from "../../../text/translate.ts";
import type { MadeTeam } from "./createTeam.ts";
import { firstQa, type Warmup } from "./warmupContent.ts";
import { type WizardFrame, WizardStep } from "./WizardStep.tsx";

interface WarmUpStepProps {
  frame: WizardFrame;
  made: MadeTeam;
  busy: boolean;
  onStart(wanted: ReadonlySet<Warmup>): void;
}

export function WarmUpStep({ frame, made, busy, onStart }: WarmUpStepProps) {
  const [hello, setHello] = useState(true);
  const [topic, setTopic] = useState(true);
  // Undefined when no agent has the role "qa"; the topic's text then does without a name, just as
  // the message itself does.
  const qa = firstQa(made.agents)?.name;
  // With just the second box ticked this gives a set holding "topic". With neither ticked the set
  // is empty, which is a valid start: nothing is sent and the set-up still ends.
  const start = () => onStart(new Set([...(hello ? ["hello" as const] : []), ...(topic ? ["topic" as const] : [])]));
  return (
    <WizardStep
      {...frame}
      step={5}
      title={translate("agents.newTeam.warmUp.title")}
      hint={translate("agents.newTeam.warmUp.hint")}
      button={{ label: translate(busy ? "agents.newTeam.starting" : "agents.newTeam.start"), onClick: start, busy }}
    >
      <WarmupOption
        ticked={hello}
        onChange={setHello}
        title={translate("agents.newTeam.warmUp.hello.title")}
        text={translate("agents.newTeam.warmUp.hello.text")}
        note={translate("agents.newTeam.warmUp.hello.note")}
      />
      <WarmupOption
        ticked={topic}
        onChange={setTopic}
        title={translate("agents.newTeam.warmUp.topic.title")}
        text={
          qa
            ? translate("agents.newTeam.warmUp.topic.textWithQa", { qa })
            : translate("agents.newTeam.warmUp.topic.text")
        }
        note={translate("agents.newTeam.warmUp.topic.note")}
      />
    </WizardStep>
  );
}

interface WarmupOptionProps {
  ticked: boolean;
  onChange(ticked: boolean): void;
  title: string;
  text: string;
  note: string;
}

/**
 * Keeps no state of its own: the tick shows what the parent holds. The label wraps the texts too,
 * so a click on them toggles the box.
 */
function WarmupOption({ ticked, onChange, title, text, note }: WarmupOptionProps) {
  return (
    <label className="warmup-option">
      <input type="checkbox" className="tick" checked={ticked} onChange={(event) => onChange(event.target.checked)} />
      <span>
        <b>{title}</b>
        <span>{text}</span>
        <small>{note}</small>
      </span>
    </label>
  );
}
