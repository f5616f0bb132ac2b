/** An answer that says no: the HTTP status and a sentence for the person who reads it. */
export class Refusal extends Error {
  readonly status: number;

  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}
