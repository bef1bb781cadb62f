/**
 * A request that the site signed for one computer, as it travels from the site through the page to the main
 * process: the JSON text of a `SignedEnvelope`.
 */
export type SignedRequest = string;

export interface SignedEnvelope {
  /** The request's fields as a JSON text. Signed as it stands, so it is never written anew on the way. */
  readonly payload: string;
  /** The Ed25519 signature of the payload's UTF-8 bytes, in base64. */
  readonly signature: string;
}

/** What the payload of every signed request holds, beside the fields of its own runner. */
export interface SignedFields {
  /** Each id is carried out at most once in a run of the program. */
  readonly id: string;
  readonly computer_key: string;
  /** ISO 8601. */
  readonly expires_at: string;
}

/** Where the site publishes the key that verifies its signatures. Anybody may read it. */
export const SITE_KEY_PATH = '/api/work-folder/public-key';

/** The answer that goes back to the site unchanged. */
export type RequestAnswer =
  | { readonly outcome: 'done'; readonly result: Readonly<Record<string, unknown>> }
  | {
      readonly outcome: 'refused';
      readonly reason: string;
      readonly result?: Readonly<Record<string, unknown>>;
    }
  | {
      readonly outcome: 'failed';
      readonly reason?: string;
      readonly result?: Readonly<Record<string, unknown>>;
    };
