import { useRef, useState } from "react";
import { nextClient } from "../../app/client/sending/clientFor.ts";
import { repeatPassing } from "../../app/waiting/repeatPassing.ts";
import { useProfileStore } from "../../model/people/profileStore.ts";
import { useUnsavedText } from "../../model/unsent/useUnsavedText.ts";
import { translate } from "../../text/translate.ts";

/** The name as it is being typed. Once saved, it is no draft any more; a change from elsewhere leaves it as it is. */
export function useNameDraft(tell: (failure: string) => void) {
  const stored = useProfileStore((state) => state.displayName);
  const draft = useUnsavedText(stored, "display name");
  const [saving, setSaving] = useState(false);
  const discarded = useRef(false);
  const displayName = draft.text.trim();
  const dirty = draft.changed && displayName !== "";

  async function save(): Promise<void> {
    if (!dirty || saving) return;
    setSaving(true);
    discarded.current = false;
    const end = draft.beginSave(draft.text);
    try {
      await writeName(displayName);
      // It was on its way by then.
      if (discarded.current) await repeatPassing(() => writeName(stored));
      else useProfileStore.getState().update({ displayName });
      end();
    } catch (error) {
      console.error("[Profile] Failed to save display name:", error);
      tell(translate("settings.profile.nameNotSaved"));
    }
    setSaving(false);
  }

  function reset(): void {
    discarded.current = true;
    draft.write(undefined);
  }

  return { draft, dirty, saving, reset, save };
}

async function writeName(name: string): Promise<void> {
  const client = await nextClient();
  await client.setDisplayName(name);
}
