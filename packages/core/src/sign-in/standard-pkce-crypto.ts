/**
 * Supplies random bytes and SHA-256 digests through an interface, so that PKCE code can be given
 * another implementation than Web Crypto.
 */
export interface PkceCrypto {
  randomBytes(count: number): Uint8Array;
  sha256(text: string): Promise<Uint8Array>;
}

/** The cryptography of the browser. */
export const standardPkceCrypto: PkceCrypto = {
  randomBytes: (count) => crypto.getRandomValues(new Uint8Array(count)),
  sha256: async (text) =>
    new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))),
};
