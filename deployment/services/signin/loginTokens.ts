import { randomBytes } from "node:crypto";

/** One-time tokens that stand for a user until they are used or lapse. */
export class LoginTokens {
  private readonly tokens = new Map<string, { userId: string; expiresTs: number }>();
  private readonly lifetimeMs: number;

  constructor(lifetimeMs: number) {
    this.lifetimeMs = lifetimeMs;
  }

  issue(userId: string): string {
    for (const [token, { expiresTs }] of this.tokens) if (expiresTs <= Date.now()) this.tokens.delete(token);
    const token = `wyndlark_${randomBytes(24).toString("base64url")}`;
    this.tokens.set(token, { userId, expiresTs: Date.now() + this.lifetimeMs });
    return token;
  }

  /** The user whom a token still stands for. */
  userOf(token: string): string | undefined {
    const entry = this.tokens.get(token);
    return entry && entry.expiresTs > Date.now() ? entry.userId : undefined;
  }

  /** Uses a token up while the work lasts, and for good if it succeeds. */
  async spend<Result>(token: string, work: () => Promise<Result>): Promise<Result> {
    const entry = this.tokens.get(token);
    this.tokens.delete(token);
    try {
      return await work();
    } catch (error) {
      if (entry) this.tokens.set(token, entry);
      throw error;
    }
  }
}
