import { randomBytes } from "node:crypto";

/** Throws when the session that a token has just made must not stand after all. */
export type SessionCheck = () => Promise<void>;

/** One-time tokens that stand for a user until they are used or lapse. */
export class LoginTokens {
  private readonly tokens = new Map<string, { userId: string; expiresTs: number; check?: SessionCheck }>();

  issue(userId: string, lifetimeMs: number, check?: SessionCheck): string {
    for (const [token, { expiresTs }] of this.tokens) if (expiresTs <= Date.now()) this.tokens.delete(token);
    const token = `wyndlark_${randomBytes(24).toString("base64url")}`;
    this.tokens.set(token, { userId, expiresTs: Date.now() + lifetimeMs, check });
    return token;
  }

  /** The user whom a token still stands for. */
  userOf(token: string): string | undefined {
    const entry = this.tokens.get(token);
    return entry && entry.expiresTs > Date.now() ? entry.userId : undefined;
  }

  /** Uses a token up while the work lasts, and for good if it succeeds. */
  async spend<Result>(token: string, work: (check?: SessionCheck) => Promise<Result>): Promise<Result> {
    const entry = this.tokens.get(token);
    this.tokens.delete(token);
    try {
      return await work(entry?.check);
    } catch (error) {
      if (entry) this.tokens.set(token, entry);
      throw error;
    }
  }
}
