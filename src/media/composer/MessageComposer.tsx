/*
 * Puts the whole composer together as one form: alerts, banners, the tray of waiting files, the
 * tools, the input row and the emoji panel. `useComposer` supplies the text, the files and the
 * sending, and the recorder and the panels are built on what it returns. Whether a reply or an
 * edit is going on is decided by the host's props, and closing a banner only asks the host to end
 * it. The send button and the text box both end in `composer.submit`.
 */
import { type FormEvent, memo, useRef, useState } from "react";
import { translate } from "../../text/translate.ts";
import { useVoiceRecorder } from "../voice/useVoiceRecorder.ts";
import { VoiceRow } from "../voice/VoiceRow.tsx";
import { AttachmentTray } from "./attach/AttachmentTray.tsx";
import { type AttachChoice, AttachMenu } from "./attach/AttachMenu.tsx";
import { openFilePicker, takePickedFiles } from "./attach/openFilePicker.ts";
import type { MessageComposerProps } from "./composerProps.ts";
import { EmojiPanel } from "./EmojiPanel.tsx";
import { FormatBar } from "./format/FormatBar.tsx";
import { MarkdownPreview } from "./format/MarkdownPreview.tsx";
import { InputRow } from "./InputRow.tsx";
import { noteUse } from "./lastUsed.ts";
import { DeletedTargetBanner, TargetBanner } from "./TargetBanner.tsx";
import { useComposer } from "./useComposer.ts";
import { usePanels } from "./usePanels.ts";

/** The box at the foot of a chat or a thread. */
export const MessageComposer = memo(function MessageComposer(host: MessageComposerProps) {
  const { roomId, draftId = roomId, editingEvent, replyTo, disabled } = host;
  const composer = useComposer(host);
  const { writing } = composer;
  const { recorder, busy: recording, error } = useVoiceRecorder(host, composer.focusOnDesktop);
  const panels = usePanels(composer);
  const { mobile, attachOpen, closeAttach, emojiRange, setEmojiRange, closeEmoji } = panels;
  const [formatBarOpen, setFormatBarOpen] = useState(false);
  const picker = useRef<HTMLInputElement>(null);
  // An edit or a recording takes away the tray, the attach menu and the format bar.
  // `formatBarOpen` keeps its value meanwhile, so a bar that was open is back afterwards. The
  // Markdown preview doesn't depend on this and shows for an edit too.
  const toolsShown = !editingEvent && !recording;

  // Runs to its end within the click on a menu entry. Browsers open a file picker only in answer
  // to a user's action, so nothing should be awaited before `openFilePicker`. "format" toggles the
  // bar, and the other choices share the one hidden file input, which is set up anew for each.
  function choose(choice: AttachChoice): void {
    closeAttach(false);
    composer.focusOnDesktop();
    if (choice === "format") setFormatBarOpen(!formatBarOpen);
    else if (picker.current) openFilePicker(picker.current, choice);
  }

  // Without preventDefault the browser would submit the form itself and load a page.
  function submit(event: FormEvent): void {
    event.preventDefault();
    composer.submit();
  }

  /** With the banner goes its button, and the focus with that. */
  const closing = (close?: () => void) => () => {
    close?.();
    composer.focusOnDesktop();
  };

  // Bound in the capture phase, so that a key or a press counts even when something inside the
  // form stops the event.
  const use = () => noteUse(roomId, draftId);
  return (
    <form className="composer" onSubmit={submit} onKeyDownCapture={use} onPointerDownCapture={use}>
      {error && <ComposerAlert text={translate(error)} />}
      {composer.filesMissing && <ComposerAlert text={translate("widgets.attach.notRead")} />}
      <div className="box">
        {editingEvent && <TargetBanner kind="edit" row={editingEvent} onCancel={closing(host.onCancelEdit)} />}
        {composer.targetDeleted && !editingEvent && <DeletedTargetBanner onClose={closing(writing.forgetDeletion)} />}
        {replyTo && !editingEvent && <TargetBanner kind="reply" row={replyTo} onCancel={closing(host.onCancelReply)} />}
        {toolsShown && <AttachmentTray roomId={roomId} items={composer.waiting} onRemove={composer.removeFile} />}
        {toolsShown && attachOpen && <AttachMenu mobile={mobile} onChoose={choose} onClose={closeAttach} />}
        {toolsShown && formatBarOpen && (
          <FormatBar
            markdownMode={composer.markdownMode}
            onToggleMarkdown={composer.toggleMarkdown}
            onFormat={composer.applyFormat}
            onClose={() => setFormatBarOpen(false)}
          />
        )}
        {composer.markdownMode && !composer.blank && <MarkdownPreview writing={writing} />}
        <InputRow host={host} composer={composer} panels={panels} recorder={recorder} hidden={recording} />
        {recording && <VoiceRow recorder={recorder} disabled={disabled} />}
      </div>
      {emojiRange && !recording && (
        <EmojiPanel writing={writing} mobile={mobile} range={emojiRange} onMove={setEmojiRange} onClose={closeEmoji} />
      )}
      <input
        ref={picker}
        type="file"
        multiple
        hidden
        disabled={disabled}
        onChange={({ target }) => composer.addFiles(takePickedFiles(target))}
      />
    </form>
  );
});

function ComposerAlert({ text }: { text: string }) {
  return (
    <p className="alert" role="alert">
      {text}
    </p>
  );
}
