/*
 * Edits the name, goal and members of an existing team. The two texts and the member cards are
 * separate drafts, each kept by room; every render evaluates the cards against the typed name and
 * the agents on offer, which decides whether saving is possible. A save turns the cards into
 * members and sends them through applyTeamEdits with the memo from the draft, so a new try after a
 * failure knows what was already made.
 */
import { useState } from "react";
import { clientFor } from "../../../app/client/sending/clientFor.ts";
import { serverErrorText } from "../../../app/errors/serverErrorText.ts";
import { useCloseOnBack } from "../../../app/native/useCloseOnBack.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { DiscardDialog } from "../../../app/ui/DiscardDialog.tsx";
import { AlertText } from "../../../app/ui/settings/AlertText.tsx";
import { useLatest } from "../../../app/waiting/useLatest.ts";
import { useMyAgentsStore } from "../../../model/agents/myAgentsStore.ts";
import { canNameTeam, type TeamRecord } from "../../../model/teams/teamRecord.ts";
import { createFormDrafts } from "../../../model/unsent/forms/formDrafts.ts";
import { useFormDraft } from "../../../model/unsent/forms/useFormDraft.ts";
import { useUnsavedText } from "../../../model/unsent/useUnsavedText.ts";
import { translate } from "../../../text/translate.ts";
import { useIsGone } from "../../mine/useIsGone.ts";
import { membersOf, type TeamAgent } from "../cards/makeTeamAgent.ts";
import { evaluateRoleCards, type MemberCard } from "../cards/memberCards.ts";
import { TeamMemberCards } from "../cards/TeamMemberCards.tsx";
import { applyTeamEdits, type TeamEditMemo } from "./applyTeamEdits.ts";
import { editTeamCards } from "./editTeamCards.ts";
import { EditTeamFrame } from "./EditTeamFrame.tsx";
import { TeamNameAndGoal } from "./TeamNameAndGoal.tsx";
import { useTeamCandidates } from "./useTeamCandidates.ts";

interface MembersEdit {
  /** As it was when the user began. Later changes of the members don't reach into the form. */
  opened: TeamRecord;
  openedCards: readonly MemberCard[];
  cards: readonly MemberCard[];
  /**
   * Counts up and never down, so an ID isn't used again after its card is removed. The memo finds
   * made agents by card ID, and a reused ID could take up the agent of a removed card.
   */
  addedCards: number;
  /**
   * applyTeamEdits changes this object in place, even when it fails halfway, without going through
   * edit.change.
   */
  memo: TeamEditMemo;
}

/** By room. */
const membersEdits = createFormDrafts<MembersEdit>("team members");

/**
 * Cards without a picked agent add nothing to decidedOn. The set settles who is removed: someone
 * in it who no longer has a card loses their role and their place in the room, while a member
 * outside it is kept as brought in by others.
 */
function startEdit(opened: TeamRecord, me: string): MembersEdit {
  const cards = editTeamCards(opened, me);
  const decidedOn = new Set(cards.flatMap(({ picked }) => picked ?? []));
  return { opened, openedCards: cards, cards, addedCards: 0, memo: { made: new Map(), decidedOn, known: opened } };
}

/**
 * Compares the arrays themselves, not their contents. They are the same array at the start, so
 * startEdit must not copy one of them, and an edit that is typed and then undone still counts as a
 * change.
 */
const isChanged = ({ openedCards, cards }: MembersEdit) => cards !== openedCards;

interface EditTeamFormProps {
  roomId: string;
  /** As it is now. */
  team: TeamRecord;
  onBack(): void;
  /** Gets the agents that were made for the team. */
  onSaved(made: TeamAgent[]): void;
}

export function EditTeamForm({ roomId, team, onBack, onSaved }: EditTeamFormProps) {
  const me = useSessionStore((state) => state.userId) ?? "";
  const name = useUnsavedText(team.name, `${roomId} team name`);
  const goal = useUnsavedText(team.goal, `${roomId} team goal`);
  const edit = useFormDraft(membersEdits, roomId, () => startEdit(team, me), isChanged);
  const { opened, cards: allCards, addedCards, memo } = edit.form;
  const [leaving, setLeaving] = useState(false);
  const [saving, setSaving] = useState(false);
  const [error, setError] = useState("");
  const saves = useLatest();
  const isGone = useIsGone(roomId);
  // Without a card, saving takes them out of the record too.
  const cards = allCards.filter(({ picked = "" }) => !Object.hasOwn(opened.roles, picked) || !isGone(picked));
  // A card in select mode that has newly picked an agent who is gone by now finds no match here.
  // It stays visible but isn't ready, which blocks saving until another agent is chosen.
  const agents = useTeamCandidates(roomId, team).filter(({ userId }) => !isGone(userId));
  const evaluated = evaluateRoleCards(cards, name.text, agents);

  // While a save runs, going back leaves at once without the question.
  const asksFirst = (name.changed || goal.changed || edit.filled) && !saving;
  const back = () => (asksFirst ? setLeaving(true) : onBack());
  useCloseOnBack(asksFirst, back);

  // Appends to allCards and not to the shown cards, so that those hidden for gone agents stay in
  // the draft. The counter and the new card go into one change: after added-2 the next is added-3,
  // even if added-2 was removed.
  function addCard(): void {
    const id = `added-${addedCards + 1}`;
    edit.change({ addedCards: addedCards + 1, cards: [...allCards, { id, role: "", mode: "create" }] });
  }

  async function save(): Promise<void> {
    if (saving) return;
    const isShown = saves.begin();
    setSaving(true);
    setError("");
    try {
      // Both texts begin their save before the request; the functions that end it are called only
      // once the send has succeeded.
      const ends = [name, goal].map(({ beginSave, text }) => beginSave(text));
      const members = membersOf(cards, evaluated);
      // A text that the user left alone gives undefined, and applyTeamEdits then keeps the team's
      // present value instead of writing back an old one.
      const edits = { name: name.writing?.text.trim(), goal: goal.writing?.text.trim(), members };
      // Passes the team as it is now, not as it was opened, so the edits are merged into what
      // others have saved meanwhile. Getting the client inside the callback lets its failure end
      // in the same catch.
      const made = await edit.send(async () => applyTeamEdits(await clientFor(roomId), roomId, team, edits, memo));
      for (const end of ends) end();
      if (made.length > 0) void useMyAgentsStore.getState().load();
      // This check guards just the step to the next screen; ending the texts and reloading the
      // agents happen regardless.
      if (isShown()) onSaved(made);
    } catch (failure) {
      console.error("[Teams] Saving the team failed:", failure);
      setError(serverErrorText(failure, translate("agents.editTeam.saveFailed")));
    }
    setSaving(false);
  }

  // Saving is held back while either text carries another value beside the user's own;
  // TeamNameAndGoal hands both drafts to SavedMeanwhile.
  const isUnseen = name.other !== undefined || goal.other !== undefined;
  const disabled = !evaluated.cardsReady || !canNameTeam(name.text, goal.text) || isUnseen;
  return (
    <EditTeamFrame onBack={back} save={{ disabled, busy: saving, onClick: () => void save() }}>
      <TeamNameAndGoal name={name} goal={goal} />
      <div className="wizard-title">
        <h2>{translate("agents.newTeam.rolesTitle")}</h2>
        <p>{translate("agents.newTeam.rolesHint")}</p>
      </div>
      <TeamMemberCards
        cards={cards}
        evaluated={evaluated}
        agents={agents}
        onCards={(update) => edit.change({ cards: update(allCards) })}
        onAdd={addCard}
        roomId={roomId}
        takesFocus={({ id }) => id.startsWith("added-")}
      />
      {error && <AlertText>{error}</AlertText>}
      <DiscardDialog
        open={leaving}
        what="team-edit"
        onKeep={() => setLeaving(false)}
        onDiscard={() => {
          // The drafts outlive the form, so all three are dropped before leaving; one left out
          // would come back when the room's team is next edited.
          name.write(undefined);
          goal.write(undefined);
          edit.discard();
          onBack();
        }}
      />
    </EditTeamFrame>
  );
}
