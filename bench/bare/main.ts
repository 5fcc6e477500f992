import { ClientEvent, createClient, IndexedDBStore, PendingEventOrdering, type SyncState } from "matrix-js-sdk";
import { offerCalls } from "./calls.ts";

/*
 * The least that a page can do with the Matrix SDK: a form to sign in with, a client with the options that the app
 * uses, and a line once its first sync with the server is through. Its room store runs in the page, as the SDK has it
 * by default; the app's runs in a worker.
 */
interface Session {
  userId: string;
  accessToken: string;
  deviceId: string;
}

const SESSION_KEY = "session";

const saved = localStorage.getItem(SESSION_KEY);
if (saved) await start(JSON.parse(saved));
else showForm();

function showForm(): void {
  document.body.innerHTML = `
    <form>
      <input name="username" placeholder="Username" />
      <input name="password" type="password" placeholder="Password" />
      <button>Sign in</button>
    </form>`;
  document.querySelector("form")?.addEventListener("submit", (event) => {
    event.preventDefault();
    const fields = new FormData(event.currentTarget as HTMLFormElement);
    void signIn(String(fields.get("username")), String(fields.get("password")));
  });
}

async function signIn(user: string, password: string): Promise<void> {
  const reply = await createClient({ baseUrl: location.origin }).loginRequest({
    type: "m.login.password",
    identifier: { type: "m.id.user", user },
    password,
  });
  const session = { userId: reply.user_id, accessToken: reply.access_token, deviceId: reply.device_id };
  localStorage.setItem(SESSION_KEY, JSON.stringify(session));
  await start(session);
}

async function start(session: Session): Promise<void> {
  const store = new IndexedDBStore({ indexedDB, dbName: "rooms" });
  const client = createClient({
    ...session,
    baseUrl: location.origin,
    timelineSupport: true,
    verificationMethods: ["m.sas.v1", "m.qr_code.show.v1", "m.qr_code.scan.v1", "m.reciprocate.v1"],
    store,
    localTimeoutMs: 60_000,
  });
  offerCalls(client);
  await store.startup();
  await client.initRustCrypto();
  client.on(ClientEvent.Sync, (state: SyncState, _last, data) => {
    if (data?.fromCache || !["PREPARED", "SYNCING"].includes(state)) return;
    document.body.innerHTML = `<p id="synced">${client.getRooms().length} rooms</p>`;
  });
  await client.startClient({
    initialSyncLimit: 20,
    pendingEventOrdering: PendingEventOrdering.Detached,
    lazyLoadMembers: true,
  });
}
