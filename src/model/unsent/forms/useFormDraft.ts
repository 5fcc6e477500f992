import { useEffect, useEffectEvent, useState } from "react";
import { useLatest } from "../../../app/waiting/useLatest.ts";
import type { FormDrafts } from "./formDrafts.ts";

/** A form whose content outlives its page, until it is discarded or sent. */
export function useFormDraft<Form extends object>(
  drafts: FormDrafts<Form>,
  id: string,
  start: () => NoInfer<Form>,
  isFilled: (form: Form) => boolean,
) {
  const read = () => drafts.get(id) ?? start();
  const [form, setForm] = useState(read);
  const filled = isFilled(form);
  const attempts = useLatest();
  useEffect(() => drafts.set(id, filled ? form : undefined), [drafts, id, filled, form]);
  const takeUp = useEffectEvent(() => setForm(read()));
  useEffect(() => drafts.onElsewhere(id, takeUp), [drafts, id]);

  const discard = () => drafts.set(id, undefined);
  const putBack = () => {
    if (filled && !drafts.get(id)) drafts.set(id, form);
  };

  /** Whoever leaves meanwhile and comes back isn't offered to send the same again, unless it has failed. */
  async function send<Result>(work: () => Promise<Result>): Promise<Result> {
    const isShown = attempts.begin();
    discard();
    // A page that ends meanwhile never hears whether it has failed.
    addEventListener("pagehide", putBack);
    try {
      const result = await work();
      if (isShown()) discard();
      return result;
    } catch (failure) {
      putBack();
      throw failure;
    } finally {
      removeEventListener("pagehide", putBack);
    }
  }

  return {
    form,
    filled,
    change: (fields: Partial<Form>) => setForm((current) => ({ ...current, ...fields })),
    discard,
    send,
  };
}
