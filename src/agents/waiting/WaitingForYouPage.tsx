/*
 * Shows the waiting request cards and then the topics that need the user, each drawn by a
 * component of its own. When both lists are empty, useIsLooking decides between a spinner and the
 * empty state, so that the page doesn't claim that nothing waits while that is still uncertain.
 * The mobile layout adds a way back by button and by edge swipe.
 */
import { Hand } from "lucide-react";
import { useEdgeSwipeBack } from "../../app/native/useEdgeSwipeBack.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { BackToChats } from "../../app/ui/BackToChats.tsx";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { HeaderBar } from "../../app/ui/HeaderBar.tsx";
import { PageSpinner } from "../../app/ui/settings/PageSpinner.tsx";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import { useIsLooking } from "../../model/cards/useIsLooking.ts";
import { useWaitingCards } from "../../model/cards/useRequestCards.ts";
import { useTopicsNeedingMe } from "../../model/topics/useTopics.ts";
import { translate } from "../../text/translate.ts";
import { WaitingCardItem } from "./WaitingCardItem.tsx";
import { WaitingTopicCard } from "./WaitingTopicCard.tsx";

/** What waits for the user in all their chats: the agents' requests, then the topics that need them. */
export function WaitingForYouPage() {
  const cards = useWaitingCards();
  const topics = useTopicsNeedingMe(useSessionStore((state) => state.userId));
  // Matters only while both lists are empty. As soon as one thing is found the list is shown, even
  // if the search goes on.
  const isLooking = useIsLooking();
  const phone = useIsMobileLayout();
  // Called in every layout, since hooks can't be conditional; enabled limits it to the mobile one.
  // The result has to be attached as the ref of the page's main element.
  const swipeBack = useEdgeSwipeBack({ backRoute: "/chats", enabled: phone });
  return (
    <main ref={swipeBack} className="waiting-page" data-testid="waiting-for-you-page">
      <HeaderBar>
        {phone && <BackToChats />}
        <h2>{translate("chats.waiting.title")}</h2>
      </HeaderBar>
      {cards.length + topics.length > 0 ? (
        <div className="waiting-list">
          <div>
            {cards.map((view) => (
              <WaitingCardItem key={view.card.eventId} view={view} />
            ))}
            {topics.map((item) => (
              <WaitingTopicCard key={item.topic.rootId} item={item} />
            ))}
            {cards.length > 0 && <p className="hint">{translate("chats.waiting.tapAgentHint")}</p>}
          </div>
        </div>
      ) : isLooking ? (
        <PageSpinner />
      ) : (
        <EmptyState
          icon={Hand}
          title={translate("chats.waiting.emptyTitle")}
          description={translate("chats.waiting.emptyBody")}
        />
      )}
    </main>
  );
}
