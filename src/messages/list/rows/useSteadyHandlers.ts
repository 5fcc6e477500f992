/*
 * Hands out wrappers that look up the current handler in a ref when they are called, so their
 * identity depends only on which handlers exist.
 */
import { useLayoutEffect, useMemo, useRef } from "react";
import type { MessageHandlers } from "../../bubble/bubbleProps.ts";

/** Handlers that stay the same while the owner's change, so that a new one doesn't redraw every row. */
export function useSteadyHandlers(handlers: MessageHandlers): MessageHandlers {
  const latest = useRef(handlers);
  // Without a dependency list this runs after every commit, before the browser paints, so the
  // wrappers don't call a handler of an earlier render.
  useLayoutEffect(() => {
    latest.current = handlers;
  });
  const { onReact, onReply, onThread, onDelete, onEdit, onPin } = handlers;
  // Only presence counts: a handler that comes or goes makes a new object, in which an absent one
  // is undefined.
  const [reacts, replies, threads, deletes, edits, pins] = [onReact, onReply, onThread, onDelete, onEdit, onPin].map(
    Boolean,
  );

  return useMemo<MessageHandlers>(
    () => ({
      onReact: reacts ? (eventId, key) => latest.current.onReact?.(eventId, key) : undefined,
      onReply: replies ? (row) => latest.current.onReply?.(row) : undefined,
      onThread: threads ? (row) => latest.current.onThread?.(row) : undefined,
      onDelete: deletes ? (eventId) => latest.current.onDelete?.(eventId) : undefined,
      onEdit: edits ? (row) => latest.current.onEdit?.(row) : undefined,
      onPin: pins ? (roomId, eventId) => latest.current.onPin?.(roomId, eventId) : undefined,
    }),
    [reacts, replies, threads, deletes, edits, pins],
  );
}
