/** A refusal in the Matrix form. Its text may reach the user. */
export class MatrixError extends Error {
  readonly status: number;
  readonly reply: Record<string, unknown>;

  constructor(status: number, errcode: string, text: string, more: Record<string, unknown> = {}) {
    super(text);
    this.status = status;
    this.reply = { ...more, errcode, error: text };
  }
}
