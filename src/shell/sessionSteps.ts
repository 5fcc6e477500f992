/*
 * Gathers what the features do at the moments of a session into one table, which runs nothing by
 * itself: the session code it is registered with calls the entries. Most are plain references to
 * functions of the features; small wrappers adapt those that need arguments or a condition. Order
 * carries meaning in several lists, such as the guards at the end of `outgoing` and the quick,
 * revealing items early in `clearing`. A clearing entry has a label, a scope of session, device or
 * user, and a function that may read `userId`, `keepBackupCode` and `resumed`. A clearing step
 * that throws doesn't stop the ones after it.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { finishLastHandoffs } from "../agents/goals/handOff/finishLastHandoffs.ts";
import { forgetThreadCopies } from "../agents/threads/threadCopies.ts";
import { forgetKeptTopics } from "../agents/topics/reading/keptTopics.ts";
import { catchUpAtOnce } from "../app/client/roomStore/keepRoomsCurrent.ts";
import { readSyncAnswers } from "../app/client/roomStore/readSyncAnswers.ts";
import { refuseForeignPages } from "../app/client/sending/refuseForeignPages.ts";
import { awaitEncryption, refuseClearText } from "../app/client/sending/sendGuard.ts";
import { sendKeysOnceOnline } from "../app/client/sending/sendKeysOnceOnline.ts";
import { clearAvatarCaches } from "../app/media/cache/avatarMedia.ts";
import { clearKeptMedia, deleteMediaDb } from "../app/media/cache/keptMedia.ts";
import { clearMemoryMedia } from "../app/media/cache/memoryMedia.ts";
import { signedInUserId } from "../app/session/ending/deviceGate.ts";
import { clearDeleteConfirmation } from "../app/session/passwordCheck/deleteConfirmation.ts";
import type { SessionSteps } from "../app/session/sessionSteps.ts";
import { forgetPendingLinks } from "../app/session/signIn/pendingLinks.ts";
import { forgetKeptUserData } from "../app/storage/keptUserData.ts";
import { allowKeptHistory, forgetKeptHistory } from "../chat/history/keptHistory.ts";
import { forgetWaitingShares } from "../chat/share/pendingShare.ts";
import { useShareStore } from "../chat/share/shareStore.ts";
import { forgetTrays } from "../media/composer/attach/trayStore.ts";
import { forgetDownloads } from "../media/downloads/downloadsStore.ts";
import { finishSending } from "../media/sending/finishSending.ts";
import { closeQueues } from "../media/sending/queue/roomQueues.ts";
import { finishRecordings, forgetRecordings } from "../media/voice/voiceRecorders.ts";
import { forgetScrollPlaces } from "../messages/list/scrolling/scrollPlaces.ts";
import { resetGoalsStore } from "../model/goals/goalsStore.ts";
import { keepMessagesCurrent } from "../model/messages/followMessage.ts";
import { noteHolesAfterUnblocking } from "../model/people/ignoredUsers.ts";
import { forgetKeptThreads, forgetThreadsAfterBlocking } from "../model/threads/keptThreads.ts";
import { allFilesKept } from "../model/unsent/keptFiles.ts";
import { clearUnsentAttachments } from "../model/unsent/unsentAttachments.ts";
import { clearDraftsAndOutbox } from "../model/unsent/unsentRecords.ts";
import { markAlerts } from "../notifications/alerts/markAlerts.ts";
import { initializeCallManager } from "../notifications/calls/callManager.ts";
import { clearNativeCallSession, endRunningCall, isInCall, useCallStore } from "../notifications/calls/callStore.ts";
import { markRingingCalls } from "../notifications/calls/signals/ringingRooms.ts";
import { sendCallEventsAlone } from "../notifications/calls/signals/sendCallEvents.ts";
import { closeAlerts } from "../notifications/local/closeAlerts.ts";
import { forgetAllAlertKeys } from "../notifications/push/alertKeysState.ts";
import { clearNativePushSession } from "../notifications/push/clearNativePushSession.ts";
import { resumeThreadsSeen } from "../rooms/readState/noteSeen.ts";
import { forgetPendingReads } from "../rooms/readState/pendingReadKeys.ts";
import { payOwedWithdrawal } from "../security/backup/owedWithdrawal.ts";
import { waitForKeyBackupFlush } from "../security/backup/waitForKeyBackupFlush.ts";
import { catchUpOnCodeNote } from "../security/code/codeNote.ts";
import { forgetOthersBackupCode, forgetSealedSecrets } from "../security/code/forgetSealedSecrets.ts";
import { keepApprovalsInOrder } from "../security/cryptoMachine.ts";
import { cleanupUnscopedSskKeys } from "../security/rememberedKey.ts";

/** What was sent last may have a key of its own, which belongs in the backup too. */
async function finishMessages(client: MatrixClient, limitMs: number): Promise<void> {
  // Has to be awaited before the backup is flushed: a message that is still being sent can create
  // a key after the flush has looked, and that key would be left out. If this rejects, the flush
  // below doesn't run at all.
  await finishSending(limitMs);
  // Gets the whole limit again, not what is left of it. With a `limitMs` of 5000, the two waits
  // together can take about 10 seconds, which matters to whoever chooses the limit.
  await waitForKeyBackupFlush(client, limitMs);
}

/** What the features do at the moments of a session. Whatever a feature keeps on the device gets a line in `clearing`. */
export const SESSION_STEPS: SessionSteps = {
  whenUserChanges: [forgetOthersBackupCode, allowKeptHistory],

  beforeStart: [cleanupUnscopedSskKeys],

  withKeptRooms: [forgetKeptHistory, allowKeptHistory],

  // The guards come last: nothing that another step does slips past them.
  outgoing: {
    events: [sendCallEventsAlone, awaitEncryption],
    requests: [
      markRingingCalls,
      markAlerts,
      readSyncAnswers,
      catchUpAtOnce,
      sendKeysOnceOnline,
      refuseForeignPages,
      refuseClearText,
    ],
  },

  onceRoomsAreHere: [
    initializeCallManager,
    keepMessagesCurrent,
    forgetThreadsAfterBlocking,
    noteHolesAfterUnblocking,
    keepApprovalsInOrder,
    resumeThreadsSeen,
  ],

  afterSyncUntilDone: [async (client) => (await import("../security/backup/backupCheck.ts")).checkBackup(client)],

  beforeHandOver: [closeQueues, allFilesKept, finishRecordings],

  holdsClient: { now: isInCall, subscribe: useCallStore.subscribe },

  lastUploads: [finishMessages, payOwedWithdrawal, catchUpOnCodeNote, finishLastHandoffs],

  clearing: [
    { what: "a running call", of: "session", clear: endRunningCall },
    { what: "media in memory", of: "session", clear: clearMemoryMedia },
    { what: "running downloads", of: "session", clear: forgetDownloads },
    { what: "avatars", of: "session", clear: clearAvatarCaches },
    { what: "the phone's notifications", of: "device", clear: clearNativePushSession },
    { what: "the phone's call screen", of: "device", clear: clearNativeCallSession },
    { what: "alert keys", of: "device", clear: forgetAllAlertKeys },
    // What would lead the next user to this one's chats and files comes before anything slow.
    { what: "pending links", of: "session", clear: forgetPendingLinks },
    { what: "a begun account deletion", of: "session", clear: clearDeleteConfirmation },
    { what: "files in the tray", of: "session", clear: forgetTrays },
    { what: "recordings", of: "session", clear: forgetRecordings },
    {
      what: "the share on screen",
      of: "session",
      // Merges the initial state over the current one instead of replacing it. A field that is
      // missing from the initial state would therefore survive the clearing, so whatever the store
      // comes to hold about a share needs a starting value there.
      clear: () => useShareStore.setState(useShareStore.getInitialState()),
    },
    { what: "waiting shares", of: "session", clear: forgetWaitingShares },
    { what: "alerts on the screen", of: "device", clear: closeAlerts },
    {
      what: "kept media",
      of: "device",
      // A resumed clearing may overlap with a new sign-in, so it hands over a question instead of
      // an answer: the function looks up the signed-in user whenever it is called and says true
      // only while there is none. Passing the result of `signedInUserId()` would freeze the answer
      // at the start. When the clearing isn't a resumed one, the media database is deleted
      // outright. Either way the result is returned, so that the caller can wait for it.
      clear: ({ resumed }) => (resumed ? clearKeptMedia(() => !signedInUserId()) : deleteMediaDb()),
    },
    { what: "drafts and outbox", of: "device", clear: clearDraftsAndOutbox },
    { what: "unsent files", of: "device", clear: clearUnsentAttachments },
    { what: "places in chats", of: "device", clear: forgetScrollPlaces },
    { what: "kept history", of: "user", clear: ({ userId }) => forgetKeptHistory(userId) },
    { what: "kept threads", of: "user", clear: ({ userId }) => forgetKeptThreads(userId ?? undefined) },
    { what: "goals", of: "session", clear: resetGoalsStore },
    { what: "kept goals", of: "user", clear: ({ userId }) => forgetThreadCopies(userId) },
    { what: "kept topics", of: "user", clear: ({ userId }) => forgetKeptTopics(userId) },
    { what: "kept screens", of: "user", clear: ({ userId }) => forgetKeptUserData(userId) },
    { what: "pending reads", of: "user", clear: ({ userId }) => userId && forgetPendingReads(userId) },
    {
      what: "backup code and seal key",
      of: "user",
      clear: ({ userId, keepBackupCode }) => keepBackupCode || !userId || forgetSealedSecrets(userId),
    },
  ],
};
