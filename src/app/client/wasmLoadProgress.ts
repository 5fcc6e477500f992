export type WasmLoadStage = "checking-cache" | "downloading" | "compiling" | "initializing" | "complete";

/** How far the encryption module has come with loading. */
export interface WasmLoadProgress {
  stage: WasmLoadStage;
  /** Percent. */
  progress: number;
  message: string;
}
