/*
 * Builds the message content for the two warm-ups, "hello" and "topic". Both get mentions of all
 * agents and a marker, by which a later run recognises a message as sent. The topic's sentence is
 * put together twice by the same function, once from plain names and once from HTML pieces, so the
 * two forms say the same.
 */
import { escapeHtml } from "../../../app/markup/escapeHtml.ts";
import { buildTopicStart } from "../../../model/topics/topicContent.ts";
import type { TeamAgent } from "../cards/makeTeamAgent.ts";

/** Marks a warm-up message, with the name of the warm-up as its value. */
export const WARMUP_CONTENT_KEY = "com.wyndlark.warmup";

/**
 * The order counts: startNewTeam filters this list, so "hello" goes out before "topic" when both
 * are due.
 */
export const WARMUPS = ["hello", "topic"] as const;
export type Warmup = (typeof WARMUPS)[number];

const TOPIC_TITLE = "Tell me your favourite saying";

/** What a warm-up says to the team, in English as agents read it. */
export function buildWarmup(warmup: Warmup, agents: readonly TeamAgent[]): Record<string, unknown> {
  return {
    ...(warmup === "hello" ? helloWarmupContent() : buildTopicWarmup(agents)),
    "m.mentions": { user_ids: agents.map(({ userId }) => userId) },
    [WARMUP_CONTENT_KEY]: warmup,
  };
}

const helloWarmupContent = () => ({ msgtype: "m.text", body: "Hi everyone! Reply with a 👍 reaction." });

function buildTopicWarmup(agents: readonly TeamAgent[]): Record<string, unknown> {
  const qa = firstQa(agents);
  const text = saying(
    agents.map(({ name }) => `@${name}`),
    qa?.name,
  );
  // saying joins its parts as they are, so names have to be escaped before they go in.
  const html = saying(agents.map(mentionLinkHtml), qa && escapeHtml(qa.name));
  return {
    ...buildTopicStart(TOPIC_TITLE, text),
    format: "org.matrix.custom.html",
    formatted_body: `${escapeHtml(TOPIC_TITLE)}<br><br>${html}`,
  };
}

function saying(mentions: readonly string[], qaName: string | undefined): string {
  const request = `${mentions.join(" ")} one line each, here in the topic.`;
  return qaName ? `${request} ${qaName}, close it once everyone has answered.` : request;
}

/**
 * With several of that role, the first in the list is the one asked to close the topic.
 */
export function firstQa(agents: readonly TeamAgent[]): TeamAgent | undefined {
  return agents.find(({ role }) => role === "qa");
}

const mentionLinkHtml = ({ userId, name }: TeamAgent) =>
  `<a href="https://matrix.to/#/${encodeURIComponent(userId)}">@${escapeHtml(name)}</a>`;
