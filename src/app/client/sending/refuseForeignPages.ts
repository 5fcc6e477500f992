import { ConnectionError } from "matrix-js-sdk";
import type { RequestStep } from "../outgoingSteps.ts";

/** Parsing would tell as much, at a price: the keys of a large room's members are megabytes. */
const EMPTY_OR_OBJECT = /^\s*(\{|$)/;

/**
 * The encryption's requests are answered in text, of which not all is read. A page that something in front of the server
 * put there, with a status that says "done", would pass for the delivery of a key that never arrived.
 */
export const refuseForeignPages: RequestStep =
  (_client, pass) =>
  async (...args) => {
    const answer = await pass(...args);
    if (typeof answer === "string" && !EMPTY_OR_OBJECT.test(answer)) {
      throw new ConnectionError("Something else answered in the server's place");
    }
    return answer;
  };
