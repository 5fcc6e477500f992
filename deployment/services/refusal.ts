import type { IncomingMessage } from "node:http";
import { detectBrowserLanguage } from "../../src/text/language.ts";
import { MatrixError } from "../homeserver/matrixError.ts";

/** A service's own "no", written for people, as against whatever the homeserver said to the service. */
export class Refusal extends MatrixError {}

/** Those that the app shows word for word when all goes as usual. */
const IN_CHINESE: Readonly<Record<string, string>> = {
  "That sign-in was already answered or has expired.": "这次登录请求已处理或已过期。",
  "That wasn't the number on the other device. Nothing was signed in.":
    "这不是另一台设备上显示的数字，没有设备因此登录。",
  "Too many tries. Wait a minute.": "尝试次数过多，请等一分钟。",
  "You have no such agent.": "你没有这个智能体。",
};

/** A refusal in the language that the browser prefers. */
export function refusalFor({ headers }: IncomingMessage, { message, reply }: MatrixError): object {
  const languages = headers["accept-language"]?.split(",").map((entry) => entry.trim().replace(/;.*/, "")) ?? [];
  const chinese = detectBrowserLanguage(languages) === "zh" ? IN_CHINESE[message] : undefined;
  return chinese ? { ...reply, error: chinese } : reply;
}
