import { isRecord } from "../values/isRecord.ts";

/** What a failed request of the Matrix library tells. */
interface Refusal {
  /** Missing when no answer came. */
  status?: number;
  /** The homeserver's code, such as "M_FORBIDDEN", and all that it said. Missing when something in front of it answered. */
  errcode?: string;
  data?: Record<string, unknown>;
}

/** Goes by the failure's shape, not its class: the pages to sign in on show before the library is there. */
export function readRefusal(error: unknown): Refusal {
  if (!isRecord(error)) return {};
  const { httpStatus, errcode, data } = error;
  return {
    status: typeof httpStatus === "number" ? httpStatus : undefined,
    errcode: typeof errcode === "string" ? errcode : undefined,
    data: isRecord(data) ? data : undefined,
  };
}
