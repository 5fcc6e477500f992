import { isAndroid } from "../platform.ts";

/** Android's web view has no print dialog. */
export const canPrint = (): boolean => !isAndroid();
