/*
 * Draws the row where a message is written: the attach button, the text box, the emoji button, and
 * at the end either the record or the send button. Text and waiting files come from `composer`,
 * open panels from `panels`, so the row holds no state itself. The text box sends by calling
 * `composer.submit`, while the send button submits the form around the row and has to stay inside
 * one. Pasted files are sorted out here before they reach `composer.addFiles`.
 */
import { ArrowUp, FaceSlightlySmiling, Keyboard, Plus } from "lucide-react";
import type { ClipboardEvent } from "react";
import { guardPresses } from "../../app/ui/guardPresses.ts";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { translate } from "../../text/translate.ts";
import { RecordButton } from "../voice/RecordButton.tsx";
import type { VoiceRecorder } from "../voice/voiceRecorder.ts";
import type { MessageComposerProps } from "./composerProps.ts";
import { leaveFocus } from "./leaveFocus.ts";
import { TextBox } from "./text/TextBox.tsx";
import type { Composer } from "./useComposer.ts";
import type { Panels } from "./usePanels.ts";

interface InputRowProps {
  host: MessageComposerProps;
  composer: Composer;
  panels: Panels;
  recorder: VoiceRecorder;
  /** Not taken away during a recording: the finger that holds its button would lose its events. */
  hidden: boolean;
}

export function InputRow({ host, composer, panels, recorder, hidden }: InputRowProps) {
  const { roomId, disabled, editingEvent, placeholder = translate("widgets.composer.placeholder") } = host;
  const { writing, field, blank, waiting, takesFiles, addFiles } = composer;
  const { mobile, attachOpen, attachButton, toggleAttach, emojiRange, toggleEmoji, closeEmoji } = panels;
  const emojiOpen = emojiRange !== undefined;
  // One waiting file is enough to send: with blank text and one file this is false, and the send
  // button takes the place of the record button. During an edit the send button stays even if this
  // is true, but disabled.
  const nothingToSend = blank && waiting.length === 0;
  const offersKeyboard = mobile && emojiOpen;

  // Returning early leaves the paste's default action alone, so text can still go into the box. It
  // is prevented only when the files are really taken. The HTML is parsed last, once there are
  // files to decide about.
  function pasteFiles(event: ClipboardEvent): void {
    const files = [...event.clipboardData.files];
    if (!takesFiles || files.length === 0 || isPictureOfText(event.clipboardData)) return;
    event.preventDefault();
    addFiles(files);
  }

  return (
    <div className="input" hidden={hidden}>
      {!editingEvent && (
        <IconButton
          ref={attachButton}
          icon={Plus}
          className="attach"
          label={translate("widgets.composer.attachments")}
          aria-haspopup="menu"
          aria-expanded={attachOpen}
          disabled={disabled}
          onClick={toggleAttach}
          data-testid="button-attach-file"
        />
      )}
      <TextBox
        ref={field}
        writing={writing}
        roomId={roomId}
        placeholder={placeholder}
        disabled={disabled}
        quiet={host.quiet}
        onSubmit={composer.submit}
        onPaste={pasteFiles}
        onFocus={closeEmoji}
      />
      <IconButton
        icon={offersKeyboard ? Keyboard : FaceSlightlySmiling}
        label={translate(offersKeyboard ? "widgets.composer.showKeyboard" : "widgets.composer.emojiPicker")}
        aria-expanded={emojiOpen}
        disabled={disabled}
        onMouseDown={leaveFocus}
        onClick={toggleEmoji}
        data-testid="button-emoji"
      />
      {nothingToSend && !editingEvent ? (
        <RecordButton recorder={recorder} disabled={disabled || !host.onSendVoiceMessage} />
      ) : (
        <IconButton
          {...guardPresses(editingEvent?.eventId)}
          type="submit"
          icon={ArrowUp}
          className="send"
          label={translate("widgets.composer.send")}
          title={translate("widgets.composer.send")}
          disabled={disabled || nothingToSend}
          onMouseDown={leaveFocus}
          data-testid="button-send"
        />
      )}
    </div>
  );
}

/**
 * Spreadsheets copy cells as text, and beside that as a picture. A picture that is copied from a page has HTML with it too,
 * but no words in that.
 */
function isPictureOfText(clipboard: DataTransfer): boolean {
  // Two copied cells give words in the plain text and a table with the same words in the HTML, so
  // the picture is passed over. HTML that holds just an image element has a body without words, so
  // that picture is added as a file.
  const { body } = new DOMParser().parseFromString(clipboard.getData("text/html"), "text/html");
  return clipboard.getData("text/plain").trim() !== "" && body.textContent.trim() !== "";
}
