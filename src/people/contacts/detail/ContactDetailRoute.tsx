/*
 * Shows the person whose ID is in the address and chooses the way back. The ID is also the key, so
 * attempts and time limits of one person don't carry over to the next.
 */
import { useLocation, useNavigate, useParams } from "react-router";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { ContactDetail, type WayBack } from "./ContactDetail.tsx";

export function ContactDetailRoute() {
  const { userId = "" } = useParams();
  const { state } = useLocation();
  const navigate = useNavigate();
  const phone = useIsMobileLayout();
  let back: WayBack | undefined;
  // Only whether returnTo is set matters, since going back is one step in the history. It goes
  // before the phone's way to the list; with neither, there is no back button.
  if (isRecord(state) && state.returnTo) back = { to: "Chat", go: () => void navigate(-1) };
  else if (phone) back = { to: "Contacts", go: () => void navigate("/contacts") };
  return (
    <main className="settings-pages relative h-full">
      <ContactDetail key={userId} userId={userId} back={back} />
    </main>
  );
}
