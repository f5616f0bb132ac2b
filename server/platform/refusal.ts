/** Thrown to refuse a request: an HTTP status (4xx) and a sentence for the user. */
export class Refusal extends Error {
  readonly status: number;

  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}

/** A refusal's message among other sentences. */
export const asSentence = (message: string): string => message.replace(/\.?$/, '.');
