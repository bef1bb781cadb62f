/** The response to a request that the site refuses. A handler returns it; a helper below a handler may throw it. */
export class Refusal extends Error {
  readonly status: number;
  readonly body: Record<string, unknown>;

  constructor(status: number, message: string, more: Record<string, unknown>) {
    super(message);
    this.status = status;
    this.body = { message, ...more };
  }
}

/** `more` holds further keys of the response's body, such as a `code`. */
export const refusal = (status: number, message: string, more: Record<string, unknown> = {}) =>
  new Refusal(status, message, more);

/** Refuses the fields of a request, each with its reasons. */
export const invalid = (errors: Record<string, string[]>) =>
  refusal(422, Object.values(errors)[0]?.[0] ?? '', { errors });

/** Returns the row, or ends the request with a 404. */
export function found<Row>(row: Row | null | undefined | false, message = 'Not Found'): Row {
  if (!row) throw refusal(404, message);
  return row;
}
