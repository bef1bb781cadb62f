/**
 * A request that the site has signed for one computer: the JSON text of a `SignedEnvelope`. The page receives it and
 * passes it on to the main process.
 */
export type SignedRequest = string;

export interface SignedEnvelope {
  /**
   * The fields of the request as a JSON text. It must not be changed, because the signature applies to exactly this
   * text.
   */
  readonly payload: string;
  /** The Ed25519 signature of the payload's UTF-8 bytes, in base64. */
  readonly signature: string;
}

/** The fields that every signed request has. Each type of request adds its own. */
export interface SignedFields {
  /** Each id is carried out at most once while the program runs. */
  readonly id: string;
  readonly computer_key: string;
  /** In ISO 8601. */
  readonly expires_at: string;
}

/** The path of the public key for verifying the signatures. */
export const SITE_KEY_PATH = '/api/work-folder/public-key';

/** The result, which is sent back to the site unchanged. */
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
