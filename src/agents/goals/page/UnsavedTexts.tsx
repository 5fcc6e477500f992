import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { AutoGrowTextarea } from "../../../app/ui/AutoGrowTextarea.tsx";
import { getDraft } from "../../../model/unsent/drafts.ts";
import { translate } from "../../../text/translate.ts";
import { GoalSection } from "./GoalSection.tsx";

/** By the names under which the goal page keeps their drafts. */
const TEXTS = [
  ["description", "goals.page.description"],
  ["notes", "goals.notes.yours"],
] as const;

/** What the user was writing when somebody deleted the goal. They find it nowhere else. */
export function UnsavedTexts({ rootId }: { rootId: string }) {
  const me = useSessionStore((state) => state.userId) ?? "";
  return TEXTS.map(([name, title]) => {
    const text = getDraft(me, `${rootId} ${name}`)?.text;
    if (!text) return null;
    return (
      <GoalSection key={name} title={translate(title)}>
        <AutoGrowTextarea readOnly aria-label={translate(title)} value={text} data-testid={`unsaved-${name}`} />
      </GoalSection>
    );
  });
}
