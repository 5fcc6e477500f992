import { useRef, useState } from "react";
import { requireClient } from "../../app/client/requireClient.ts";
import { repeatPassing } from "../../app/waiting/repeatPassing.ts";
import { useProfileStore } from "../../model/people/profileStore.ts";
import { translate } from "../../text/translate.ts";

/** The name as it is being typed. Once saved, it is no draft any more; a change from elsewhere leaves it as it is. */
export function useNameDraft(tell: (failure: string) => void) {
  const stored = useProfileStore((state) => state.displayName);
  const [typed, setTyped] = useState<{ over: string; text: string }>();
  const [saving, setSaving] = useState(false);
  const discarded = useRef(false);
  if (typed && typed.over !== stored && typed.text.trim() === stored) setTyped(undefined);
  const draft = typed?.text ?? stored;
  const displayName = draft.trim();
  const dirty = Boolean(typed) && displayName !== "" && displayName !== stored;

  async function save(): Promise<void> {
    if (!dirty || saving) return;
    setSaving(true);
    discarded.current = false;
    try {
      await requireClient().setDisplayName(displayName);
      // It was on its way by then.
      if (discarded.current) await repeatPassing(() => requireClient().setDisplayName(stored));
      else useProfileStore.getState().update({ displayName });
    } catch (error) {
      console.error("[Profile] Failed to save display name:", error);
      tell(translate("settings.profile.nameNotSaved"));
    }
    setSaving(false);
  }

  function reset(): void {
    discarded.current = true;
    setTyped(undefined);
  }

  const setDraft = (text: string) => setTyped({ over: stored, text });
  return { draft, dirty, saving, setDraft, reset, save };
}
