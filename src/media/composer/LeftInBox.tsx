/*
 * Shows the unsent words of one draft as plain text. The drafts are read afresh at each render and
 * not held in state, so a change that comes through `followDraft` is saved first and then forces a
 * render.
 */
import { useLayoutEffect, useReducer } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { getDraft, getEditDraft, saveDraft } from "../../model/unsent/drafts.ts";
import { translate } from "../../text/translate.ts";
import { followDraft } from "./text/appendToDraft.ts";
import { editableText } from "./text/editableText.ts";

/** Where a chat's box is gone: the words that were left in it can still be read and copied. */
export function LeftInBox({ draftId }: { draftId: string }) {
  const userId = useSessionStore((session) => session.userId) ?? "";
  const [, readAgain] = useReducer((count: number) => count + 1, 0);
  useLayoutEffect(
    () =>
      followDraft(userId, draftId, (change) => {
        saveDraft(userId, draftId, change(getDraft(userId, draftId) ?? { text: "", mentions: [] }));
        readAgain();
      }),
    [userId, draftId],
  );

  const edited = getEditDraft(userId, draftId);
  // The ordinary draft comes before the edit. A missing draft or an empty text becomes an empty
  // list, which flatMap drops, so no blank line is joined in.
  const texts = [getDraft(userId, draftId), edited && editableText(edited)].flatMap((draft) => draft?.text || []);
  if (texts.length === 0) return null;
  return (
    <section className="left-in-box" data-testid="left-in-box">
      <h3>{translate("widgets.composer.notSent")}</h3>
      <p tabIndex={0}>{texts.join("\n")}</p>
    </section>
  );
}
