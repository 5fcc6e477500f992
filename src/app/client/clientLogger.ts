import { type BaseLogger, type Logger, logger, LogSpan } from "matrix-js-sdk/lib/logger.js";

/**
 * The library's log without the lines for every request and every step of the encryption: in a busy account, writing
 * them costs as much as drawing the chat list. The sync has a log of its own, which still tells all about a bad line.
 */
export const clientLogger: Logger = {
  trace: () => {},
  debug: () => {},
  info: (...line) => logger.info(...line),
  warn: (...line) => logger.warn(...line),
  error: (...line) => logger.error(...line),
  getChild: (name) => childOf(logger, name),
};

/** Each encrypted room has one. The library's own kind looks for settings in the storage and the cookies every time. */
function childOf(parent: BaseLogger, name: string): Logger {
  const child = new LogSpan(parent, name);
  return Object.assign(child, { getChild: (inner: string) => childOf(child, inner) });
}
