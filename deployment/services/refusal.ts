import { MatrixError } from "../homeserver/matrixError.ts";

/** A service's own "no", written for people, as against whatever the homeserver said to the service. */
export class Refusal extends MatrixError {}
