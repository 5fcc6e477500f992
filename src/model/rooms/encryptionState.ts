import { EventType } from "matrix-js-sdk";

/** Among the initial state of every room that this app makes. */
export const ENCRYPTION_STATE = {
  type: EventType.RoomEncryption,
  state_key: "",
  content: { algorithm: "m.megolm.v1.aes-sha2" },
};
