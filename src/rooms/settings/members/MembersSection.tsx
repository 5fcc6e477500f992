/*
 * Renders the member list of a room's settings with a count, an optional invite button and one row
 * per member. The members and the user's rights come from hooks, so the rows, the count and the
 * possible actions follow the room. A press on somebody else's row opens their profile. A long
 * press stores that row's id and element, from which the menu is then rendered.
 */
import { KnownMembership, type Room, type RoomMember } from "matrix-js-sdk";
import { ChevronRight, UserRoundPlus } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { CardGroup } from "../../../app/ui/settings/SettingsRow.tsx";
import { useLongPress } from "../../../app/ui/useLongPress.ts";
import { IdentityBadge } from "../../../model/agents/IdentityBadge.tsx";
import { personOf } from "../../../model/people/person.ts";
import { PersonFace } from "../../../model/people/PersonLine.tsx";
import { useRoomMembers } from "../../../model/people/useRoomMembers.ts";
import { translate } from "../../../text/translate.ts";
import { useRoomRights } from "../roomState.ts";
import { MemberAgentStatus, MemberOwnerLine } from "./MemberAgentLines.tsx";
import { MemberMenu } from "./MemberMenu.tsx";

/**
 * These two levels choose the badge on a row and nothing else. Who may be removed is decided by
 * mayRemove, which reads the room's own power levels.
 */
const ADMIN_LEVEL = 100;
const MODERATOR_LEVEL = 50;

const isInvitee = ({ membership }: RoomMember) => membership === KnownMembership.Invite;
/**
 * Higher levels come first. With equal levels the difference is 0, which is falsy, so the names
 * decide: levels 100, 50, 50 give the admin and then both moderators by name.
 */
const byRankThenName = (one: RoomMember, other: RoomMember) =>
  other.powerLevel - one.powerLevel || one.name.localeCompare(other.name);

interface MembersSectionProps {
  room: Room;
  onProfile(userId: string): void;
  /**
   * Without it the invite button is left out, even for a user who has the right to invite.
   */
  onInvite?(): void;
}

/** Who is in a room, by rank. A long press on one whom the user may remove opens a menu. */
export function MembersSection({ room, onProfile, onInvite }: MembersSectionProps) {
  const members = useRoomMembers(room.roomId);
  const { mayInvite, mayRemove } = useRoomRights(room);
  // Keeps the id and not the member, so the menu works with the current entry of the list. The
  // anchor is the element the menu is placed at.
  const [menu, setMenu] = useState<{ userId: string; anchor: Element }>();
  const pressLong = useLongPress((userId, anchor) => setMenu({ userId, anchor }));
  // Looked up on each render. If the member drops out of the list while the menu is open, this is
  // undefined and the menu disappears with them.
  const chosen = members.find(({ userId }) => userId === menu?.userId);
  const invited = members.filter(isInvitee).length;
  // Counts everybody in the list who isn't an invitee. With 5 members of whom 2 are invited, the
  // label names 3 and 2; with no invitees it is just the number.
  const joined = members.length - invited;
  const label = invited ? translate("chats.roomSettings.memberCountInvited", { joined, invited }) : joined;

  return (
    <section>
      <div className="flex h-9 items-center justify-between pl-3.5">
        <h3 className="caption">{translate("chats.roomSettings.members", { label })}</h3>
        {onInvite && mayInvite && (
          <ActionButton className="h-8 text-accent" onClick={onInvite}>
            <UserRoundPlus className="icon s16" aria-hidden />
            {translate("chats.invite.invite")}
          </ActionButton>
        )}
      </div>
      <CardGroup>
        {members.toSorted(byRankThenName).map((member) => {
          const { userId } = member;
          const line = <MemberLine member={member} isMe={userId === room.myUserId} />;
          // Shared by both kinds of row below. The key isn't part of it, because React wants keys
          // given directly and not through a spread.
          const row = { className: "person-row relative", "data-testid": `member-item-${userId}` };
          // The user's own row is a plain block with no profile to open and no menu. On the others
          // the long press handlers are added only if mayRemove accepts the member's level;
          // spreading its false adds no props.
          return userId !== room.myUserId ? (
            <button
              key={userId}
              {...row}
              {...(mayRemove(member.powerLevel) && pressLong(userId))}
              type="button"
              onClick={() => onProfile(userId)}
            >
              <span className="sr-only">
                {translate("chats.roomSettings.openProfile", { name: personOf(member).name })}
              </span>
              {line}
              <ChevronRight className="icon s16 text-faint" aria-hidden />
            </button>
          ) : (
            <div key={userId} {...row}>
              {line}
            </div>
          );
        })}
      </CardGroup>
      {menu && chosen && (
        <MemberMenu
          room={room}
          member={chosen}
          anchor={menu.anchor}
          onProfile={() => onProfile(chosen.userId)}
          onClose={() => setMenu(undefined)}
        />
      )}
    </section>
  );
}

/**
 * The inside of a row, the same for both kinds. For the user's own row the name becomes "you", and
 * presence, identity badge and agent lines are left out.
 */
function MemberLine({ member, isMe }: { member: RoomMember; isMe: boolean }) {
  const person = personOf(member);
  // Levels of 100 and up get the admin badge, 50 to 99 the moderator badge, and anything lower
  // none. The badge for an open invitation is independent of this and can stand beside it.
  const isAdmin = member.powerLevel >= ADMIN_LEVEL;
  return (
    <>
      <PersonFace
        person={person}
        size={32}
        presence={!isMe}
        presenceTestId={() => `member-presence-${member.userId}`}
      />
      <span className="lines">
        <span className="flex min-w-0 items-center gap-1.5">
          <b className="cut">{isMe ? translate("chats.you") : person.name}</b>
          {!isMe && <IdentityBadge userId={member.userId} displayName={member.name} />}
        </span>
        {!isMe && <MemberOwnerLine userId={member.userId} />}
        {!isMe && <MemberAgentStatus userId={member.userId} displayName={member.name} roomId={member.roomId} />}
      </span>
      {member.powerLevel >= MODERATOR_LEVEL && (
        <span className={isAdmin ? "badge" : "badge bg-success-tint text-success"}>
          {translate(isAdmin ? "shared.people.roles.admin" : "shared.people.roles.moderator")}
        </span>
      )}
      {isInvitee(member) && <span className="badge bg-well text-dimmed">{translate("chats.invite.invited")}</span>}
    </>
  );
}
