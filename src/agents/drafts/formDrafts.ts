import { getClient } from "../../app/client/clientState.ts";

/** What the user has typed into the forms of one kind and not sent. */
export interface FormDrafts<Form> {
  get(id: string): Form | undefined;
  set(id: string, draft: Form | undefined): void;
}

const keyOf = (id: string) => `${getClient()?.getUserId() ?? ""}|${id}`;

/** They live as long as the page, so that looking something up elsewhere loses nothing. */
export function createFormDrafts<Form>(): FormDrafts<Form> {
  const drafts = new Map<string, Form>();
  return {
    get: (id) => drafts.get(keyOf(id)),
    set(id, draft) {
      if (draft) drafts.set(keyOf(id), draft);
      else drafts.delete(keyOf(id));
    },
  };
}
