import { isRecord } from "../../values/isRecord.ts";

/** What a server asks for before it does something protected. */
export interface AuthDemand {
  /** Belongs into every answer. */
  session?: string;
  /** The ways to satisfy the server, each a list of stages. Missing when the refusal names none. */
  flows?: string[][];
  completed: string[];
  /** Set when the server refused the last answer. */
  errcode?: string;
}

const texts = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((entry): entry is string => typeof entry === "string") : [];

function readFlows(value: unknown): string[][] | undefined {
  if (!Array.isArray(value)) return undefined;
  return value.filter(isRecord).map((flow) => texts(flow.stages));
}

/** The demand in the failure of a protected request; nothing when the request failed for another reason. */
export function readAuthDemand(error: unknown): AuthDemand | undefined {
  if (!isRecord(error) || error.httpStatus !== 401) return undefined;
  const data = isRecord(error.data) ? error.data : {};
  return {
    session: typeof data.session === "string" ? data.session : undefined,
    flows: readFlows(data.flows),
    completed: texts(data.completed),
    errcode: typeof data.errcode === "string" ? data.errcode : undefined,
  };
}
