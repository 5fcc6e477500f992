import { Check, UsersRound } from "lucide-react";
import { AgentBadge } from "../AgentBadge.tsx";
import { Avatar } from "../Avatar.tsx";
import { PresenceDot } from "../PresenceDot.tsx";
import { StatusPill } from "../settings/StatusPill.tsx";
import { TeamBadge } from "../TeamBadge.tsx";
import { FINCH, WREN } from "./pictures.ts";
import { Specimen } from "./Specimen.tsx";

export function MarkSpecimens() {
  return (
    <>
      <Specimen caption="People and rooms">
        <div className="flow wide">
          <span className="face">
            <Avatar alt="Jonas Weber" fallbackText="Jonas Weber" colorSeed="g" size={44} />
            <PresenceDot online size={44} />
          </span>
          <span className="face">
            <Avatar alt="Tomás Rivera" fallbackText="Tomás Rivera" colorSeed="d" />
            <PresenceDot online={false} size={40} />
          </span>
          <span className="face">
            <Avatar alt="Design crit" fallbackText="Design crit" colorSeed="e" />
            <i className="group-mark" title="Group">
              <UsersRound className="icon" aria-hidden />
            </i>
          </span>
          <span className="face">
            <Avatar alt="Wren" src={WREN} />
            <PresenceDot online size={40} />
          </span>
          <Avatar alt="Finch" src={FINCH} size={32} />
          <Avatar alt="Elif Demir" fallbackText="Elif Demir" colorSeed="f" size={24} />
        </div>
      </Specimen>
      <Specimen caption="Badges">
        <div className="flow">
          <AgentBadge agent />
          <AgentBadge agent compact />
          <TeamBadge />
          <span className="count">3</span>
          <span className="count">99+</span>
          <span className="count dot" />
        </div>
        <div className="flow pills">
          <StatusPill tone="ok">Backed up</StatusPill>
          <StatusPill tone="warn">Not loaded</StatusPill>
        </div>
      </Specimen>
      <Specimen caption="Agent status">
        <div className="lines-of">
          <span className="status working">Working · comparing two designs</span>
          <span className="status waiting for-me">Waiting for you</span>
          <span className="status done">
            <Check className="icon s14" aria-hidden />
            Done · release notes
          </span>
          <span className="status idle">Idle</span>
          <span className="status offline">Offline · since 08:15</span>
        </div>
      </Specimen>
      <Specimen caption="Tooltip">
        <div className="flow">
          <span className="tooltip" data-side="top">
            Tap or hold to record
            <i className="tip" />
          </span>
        </div>
      </Specimen>
    </>
  );
}
