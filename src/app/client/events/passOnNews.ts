import { type MatrixClient, type MatrixEvent, MatrixEventEvent } from "matrix-js-sdk";

const NEWS: (MatrixEventEvent.Replaced | MatrixEventEvent.Decrypted)[] = [
  MatrixEventEvent.Replaced,
  MatrixEventEvent.Decrypted,
];

/**
 * Lets the client tell of every message that is edited, or becomes readable. Left to itself, the library is silent about
 * all that it is given in one go from the first one on that it knows already, which can be an edit inside another.
 */
export function passOnNews(client: MatrixClient): void {
  const getEventMapper = client.getEventMapper.bind(client);
  client.getEventMapper = (options) => {
    const toEvent = getEventMapper(options);
    if (options?.preventReEmit) return toEvent;
    return (raw) => {
      const event = toEvent(raw);
      passOn(client, event);
      return event;
    };
  };
}

/** Mostly the library has seen to it, and a first sync brings tens of thousands of events. */
function passOn(client: MatrixClient, event: MatrixEvent): void {
  for (const each of [event, event.replacingEvent()]) {
    if (each && each.listenerCount(MatrixEventEvent.Replaced) === 0) client.reEmitter.reEmit(each, NEWS);
  }
}
