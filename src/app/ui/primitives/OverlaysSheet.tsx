/*
 * Draws a still picture of the app's overlays: confirm questions, menus, a list of names, a toast,
 * floating buttons and a swiped chat row, all standing in the page at once. The constant tables
 * hold icons and labels, which OverlaysSheet maps to MenuEntry buttons, while Question,
 * SampleMessage and SwipedRow build the larger samples. No state is kept and no click handler is
 * passed, so the samples show looks rather than actions. A hovered entry is marked with the class
 * is-hover, for which main.tsx makes rules out of the app's stylesheet.
 */
import {
  ArrowDown,
  ArrowUp,
  AtSign,
  BellOff,
  Bot,
  Check,
  Copy,
  Ellipsis,
  FaceSlightlySmilingPlus,
  FileText,
  Flag,
  Forward,
  Image,
  type LucideIcon,
  MessageCirclePlus,
  MessageSquareReply,
  Pencil,
  Pin,
  Plus,
  Reply,
  Trash,
  Type,
  UserRoundPlus,
  X,
} from "lucide-react";
import type { ReactNode } from "react";
import { ActionButton } from "../ActionButton.tsx";
import { AgentBadge } from "../AgentBadge.tsx";
import { Avatar } from "../Avatar.tsx";
import { DialogActions } from "../DialogActions.tsx";
import { IconButton } from "../IconButton.tsx";
import { WREN } from "./pictures.ts";

/**
 * Icon and label of each entry, in the order they appear. The label is also the React key, so two
 * entries must not share one. The first entry is drawn as hovered. Deleting is left out here
 * because it stands below a dividing line with a danger look of its own.
 */
const MESSAGE_ENTRIES: [LucideIcon, string][] = [
  [Reply, "Reply"],
  [MessageSquareReply, "Reply in thread"],
  [Copy, "Copy"],
  [Pin, "Pin"],
  [Forward, "Forward"],
  [Pencil, "Edit"],
  [Flag, "Save to goal"],
];
/**
 * Labels double as React keys here too, so they have to differ.
 */
const NEW_ENTRIES: [LucideIcon, string][] = [
  [MessageCirclePlus, "New chat"],
  [Bot, "Connect an agent"],
  [UserRoundPlus, "Add contact"],
];
/**
 * The third string is the small line under the label, which is why these entries get the class
 * "tall".
 */
const ATTACH_ENTRIES: [LucideIcon, string, string][] = [
  [Image, "Photos", "Images and videos"],
  [FileText, "File", "Documents and other files"],
  [Type, "Format", "Bold, code, lists"],
];

/** Questions, menus and what floats over a page. */
export function OverlaysSheet() {
  // main.tsx draws this sheet once per theme and passes the theme along, but nothing here needs
  // it: no element has an id that could clash between the two copies. The reactions use the emoji
  // itself as key, so each may appear only once in that list.
  return (
    <div className="sheet-of-overlays">
      <div className="stage washed">
        <h2 className="caption">Confirm</h2>
        <Question
          title="Delete conversation?"
          actions={
            <>
              <ActionButton>Cancel</ActionButton>
              <ActionButton tone="danger">Leave and delete</ActionButton>
            </>
          }
        >
          You will leave <b>Design crit</b> and remove it from your chat list. Messages are not deleted for other
          members. You may need a new invitation to rejoin.
        </Question>
        <h2 className="caption">Confirm, with a way out first</h2>
        <Question
          title="Back up before you sign out?"
          actions={
            <>
              <ActionButton tone="danger-quiet">Sign out anyway</ActionButton>
              <ActionButton tone="primary">Back up first</ActionButton>
            </>
          }
        >
          Your chat history isn't backed up. After signing out, older messages may not be readable again on any device.
        </Question>
        <h2 className="caption">Working</h2>
        <Question
          title="Signing out…"
          actions={
            <ActionButton tone="danger" busy>
              Signing out
            </ActionButton>
          }
        >
          Clearing this device. This can take a moment.
        </Question>
      </div>
      <div className="stage menus">
        <h2 className="caption">Menu of a message</h2>
        <SampleMessage />
        <div className="message-menu">
          <div className="menu quick">
            {["👍", "❤️", "😂", "😮", "😢", "🙏"].map((emoji) => (
              <button key={emoji} type="button">
                {emoji}
              </button>
            ))}
            <IconButton icon={Plus} label="More reactions" />
          </div>
          <div className="menu">
            {MESSAGE_ENTRIES.map(([Icon, label], index) => (
              <MenuEntry key={label} icon={Icon} className={index === 0 ? "is-hover" : ""}>
                {label}
              </MenuEntry>
            ))}
            <div className="menu-line" />
            <MenuEntry icon={Trash} className="danger">
              Delete for everyone
            </MenuEntry>
          </div>
        </div>
        <h2 className="caption">New</h2>
        <div className="menu narrow">
          {NEW_ENTRIES.map(([Icon, label]) => (
            <MenuEntry key={label} icon={Icon}>
              {label}
            </MenuEntry>
          ))}
        </div>
      </div>
      <div className="stage">
        <h2 className="caption">Names while typing</h2>
        <div className="menu wide">
          <button type="button" className="menu-entry tall is-hover">
            <Avatar alt="" src={WREN} size={32} />
            <span>
              <span className="first">
                Wren
                <AgentBadge agent compact />
              </span>
              <small>@wren</small>
            </span>
          </button>
          <button type="button" className="menu-entry tall">
            <Avatar alt="" fallbackText="Elif Demir" colorSeed="f" size={32} />
            <span>
              <span className="first">Elif Demir</span>
              <small>@elif</small>
            </span>
          </button>
        </div>
        <h2 className="caption">Attach</h2>
        <div className="menu narrow">
          {ATTACH_ENTRIES.map(([Icon, label, about]) => (
            <MenuEntry key={label} icon={Icon} className="tall">
              <span>
                {label}
                <small>{about}</small>
              </span>
            </MenuEntry>
          ))}
        </div>
        <h2 className="caption">Toast</h2>
        <div className="toast">
          <Check className="icon s16" aria-hidden />
          Sent to Jonas Weber
          <button type="button" className="push">
            Open
          </button>
          <IconButton icon={X} label="Close" />
        </div>
        <h2 className="caption">Floating buttons</h2>
        <div className="flow">
          <button type="button" className="float" aria-label="2 mentions above">
            <AtSign className="icon s16" aria-hidden />2<ArrowUp className="icon s14" aria-hidden />
          </button>
          <button type="button" className="float">
            14 unread
            <ArrowUp className="icon s14" aria-hidden />
          </button>
          <button type="button" className="float round" aria-label="Scroll to latest">
            <ArrowDown className="icon" aria-hidden />
          </button>
        </div>
        <h2 className="caption">Swiped row</h2>
        <SwipedRow />
      </div>
    </div>
  );
}

/**
 * The parts of a sample question; what stands in each slot is up to the caller.
 */
interface QuestionProps {
  /**
   * Plain text for the heading, such as "Delete conversation?".
   */
  title: string;
  /**
   * The explanation under the heading. It may hold inline markup, as the bold chat name in the
   * first sample does.
   */
  children: ReactNode;
  /**
   * The buttons, handed on to DialogActions in the order given. Several are wrapped in a fragment;
   * the "Working" sample passes a single busy one.
   */
  actions: ReactNode;
}

/** What ConfirmDialog shows, here without closing off the rest of the page. */
function Question({ title, children, actions }: QuestionProps) {
  // These are ordinary elements rendered where the component is used, without a portal, a dialog
  // role or focus handling, so three questions can stand in one column and the page stays usable.
  // The data attribute names the variant "confirm".
  return (
    <div className="overlay" data-overlay-variant="confirm">
      <div className="dialog">
        <h2>{title}</h2>
        <div className="words">{children}</div>
        <DialogActions>{actions}</DialogActions>
      </div>
    </div>
  );
}

/**
 * What one line of a menu needs.
 */
interface MenuEntryProps {
  /**
   * The component itself, not an element: MenuEntry renders it with its own class.
   */
  icon: LucideIcon;
  /**
   * Added after "menu-entry", for instance "is-hover", "danger" or "tall".
   */
  className?: string;
  /**
   * Label of the entry, either bare text or a span with a small second line.
   */
  children: ReactNode;
}

/**
 * The icon is renamed to a capitalised Icon because JSX reads a lowercase tag as an HTML element.
 * The empty default for className matters, since the template string would otherwise write the
 * word "undefined" into the class list.
 */
function MenuEntry({ icon: Icon, className = "", children }: MenuEntryProps) {
  // The icon is hidden from screen readers, so the button takes its name from the children alone.
  return (
    <button type="button" className={`menu-entry ${className}`}>
      <Icon className="icon" aria-hidden />
      {children}
    </button>
  );
}

/**
 * A message with its toolbar, placed above the sample menu so that the two are seen together.
 */
function SampleMessage() {
  // "More" carries aria-pressed to show the toolbar as it looks while the message's menu is open.
  // The menu itself is drawn by OverlaysSheet, not here.
  return (
    <div className="message alone">
      <div className="column">
        <div className="toolbar beside">
          <IconButton icon={FaceSlightlySmilingPlus} label="React" />
          <IconButton icon={Reply} label="Reply" />
          <IconButton icon={MessageSquareReply} label="Reply in thread" />
          <i className="line" />
          <IconButton icon={Ellipsis} label="More" aria-pressed />
        </div>
        <div className="content">
          <div className="bubble">p95 went from 410 to 180 ms</div>
          <p className="meta">10:14</p>
        </div>
      </div>
    </div>
  );
}

/**
 * A chat row in its swiped state, fixed by markup alone: no touch is handled.
 */
function SwipedRow() {
  // The row is a button, so the quick buttons are its siblings rather than its children, as HTML
  // allows no button inside another. The avatar has an empty alt because the name is written out
  // right beside it.
  return (
    <div className="swiped">
      <button type="button" className="chat-row">
        <Avatar alt="" fallbackText="Jonas Weber" colorSeed="g" />
        <span className="lines">
          <span className="first">
            <span className="name cut">Jonas Weber</span>
            <time>10:28</time>
          </span>
          <span className="second">
            <span className="cut">See you there</span>
          </span>
        </span>
      </button>
      <div className="quick-buttons">
        <button type="button">
          <BellOff className="icon" aria-hidden />
          Mute
        </button>
        <button type="button" className="pin">
          <Pin className="icon" aria-hidden />
          Pin
        </button>
        <button type="button" className="delete">
          <Trash className="icon" aria-hidden />
          Delete
        </button>
      </div>
    </div>
  );
}
