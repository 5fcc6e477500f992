export interface ComposedMessage {
  /** Exactly as typed. */
  body: string;
  formatted_body?: string;
  format?: "org.matrix.custom.html";
  "m.mentions"?: { user_ids: string[]; room?: true };
}

/** What one press of Send hands over: the files in the tray's order, and the text that follows them. */
export interface Composed {
  files: File[];
  text?: ComposedMessage;
}

export interface VoiceRecording {
  blob: Blob;
  durationMs: number;
  /** Levels from 0 to 1024. */
  waveform: number[];
}

/** Puts files into a composer's tray, and a text behind what is written there. */
export type AttachHandIn = (files: File[], text?: string) => void;
