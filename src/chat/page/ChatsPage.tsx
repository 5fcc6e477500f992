import { AppLogo } from "../../signin/AppLogo.tsx";

/** The pane beside the chat list. */
export function ChatsPage() {
  return (
    <main className="chat-ground">
      <AppLogo />
    </main>
  );
}
