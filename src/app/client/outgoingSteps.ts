import type { ISendEventResponse, MatrixClient } from "matrix-js-sdk";

/** Gets what comes after it, and gives what takes its place: that passes a call on, changed or not, or refuses it. */
type Step<Args extends unknown[], Answer> = (
  client: MatrixClient,
  pass: (...args: Args) => Promise<Answer>,
) => (...args: Args) => Promise<Answer>;

export type RequestStep = Step<Parameters<MatrixClient["http"]["authedRequest"]>, unknown>;
/** The event's type comes second, unless that is a thread's root. */
export type EventStep = Step<[roomId: string, typeOrThread: string | null, ...rest: unknown[]], ISendEventResponse>;

/** What everything that the client sends or asks goes through, each list in its order. */
export interface OutgoingSteps {
  events: EventStep[];
  requests: RequestStep[];
}

export function installOutgoingSteps(client: MatrixClient, { events, requests }: OutgoingSteps): void {
  client.sendEvent = through(client, events, client.sendEvent, client);
  client.http.authedRequest = through(client, requests, client.http.authedRequest, client.http);
}

function through<Args extends unknown[], Answer, Call extends (...args: never[]) => unknown>(
  client: MatrixClient,
  steps: Step<Args, Answer>[],
  call: Call,
  owner: object,
): Call {
  const last = (...args: Args): Promise<Answer> => Reflect.apply(call, owner, args);
  const first = steps.reduceRight((pass, step) => step(client, pass), last);
  return new Proxy(call, { apply: (_call, _owner, args: Args) => first(...args) });
}
