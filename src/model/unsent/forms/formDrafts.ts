import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import {
  onRecordElsewhere,
  onReturnToChanged,
  readUnsentRecord,
  removeUnsentRecord,
  writeUnsentRecord,
} from "../unsentRecords.ts";

/** What the user has typed into the forms of one kind and not sent. */
export interface FormDrafts<Form> {
  get(id: string): Form | undefined;
  set(id: string, draft: Form | undefined): void;
  /** Calls back when the user comes back from another tab and has gone on with it there, or has sent it. */
  onElsewhere(id: string, changed: () => void): () => void;
}

const me = () => useSessionStore.getState().userId ?? "";

/**
 * Drafts outlive the page, as a composer's do; only a photo goes with it. Forms whose fields change need another name: what
 * an earlier version has kept wouldn't fit them.
 */
export function createFormDrafts<Form>(name: string): FormDrafts<Form> {
  const ofPage = new Map<string, Form>();
  const keyOf = (id: string) => `${me()}:${name} ${id}`;
  // The user has gone on with it in another tab, or has sent it there.
  onRecordElsewhere("wyndlark_forms", (form) => ofPage.delete(form));
  return {
    get(id) {
      const held = ofPage.get(keyOf(id));
      const kept = held ? undefined : readUnsentRecord("wyndlark_forms", me(), `${name} ${id}`);
      return typeof kept === "string" ? (JSON.parse(kept, unpack) as Form) : held;
    },
    set(id, draft) {
      if (draft) ofPage.set(keyOf(id), draft);
      else ofPage.delete(keyOf(id));
      // What fails because the user signs out must not stay on the device.
      if (draft && me()) writeUnsentRecord("wyndlark_forms", me(), `${name} ${id}`, JSON.stringify(draft, pack));
      else removeUnsentRecord("wyndlark_forms", me(), `${name} ${id}`);
    },
    onElsewhere(id, changed) {
      const form = `wyndlark_forms:${keyOf(id)}`;
      return onReturnToChanged((key) => key === form, changed);
    },
  };
}

/** JSON knows neither maps nor sets, and no files. */
function pack(_key: string, value: unknown): unknown {
  if (value instanceof Map) return { map: [...value] };
  if (value instanceof Set) return { set: [...value] };
  return value instanceof Blob ? undefined : value;
}

function unpack(_key: string, value: unknown): unknown {
  if (!isRecord(value)) return value;
  if (Array.isArray(value.map)) return new Map(value.map);
  return Array.isArray(value.set) ? new Set(value.set) : value;
}
