import { formatSeconds } from "../../app/values/formatSeconds.ts";

/** "1:05", to the nearest second. */
export const formatMediaDuration = (milliseconds: number): string => formatSeconds(Math.round(milliseconds / 1000));
