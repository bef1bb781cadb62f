/*
 * Seals text with AES-256-GCM and opens it again. The key is read or made at the first use and
 * then kept in memory. Both directions must agree on the order of the bytes: vector, tag,
 * encrypted text.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { ShellSecrets } from '../desktop-shell';

const VECTOR_BYTES = 12;
const TAG_BYTES = 16;

/** Encrypts with a key that is stored in a file. That is only safe enough for a developer's practice sign-in. */
export function createSealedSecrets(keyFile: string, isAvailable: () => boolean): ShellSecrets {
  let key: Buffer | undefined;

  function readKey(): Buffer {
    try {
      return readFileSync(keyFile);
    } catch {
      // AES-256 needs a key of exactly 32 bytes.
      const made = randomBytes(32);
      mkdirSync(dirname(keyFile), { recursive: true });
      writeFileSync(keyFile, made, { mode: 0o600 });
      return made;
    }
  }

  return {
    available: async () => isAvailable(),
    async seal(text) {
      key ??= readKey();
      // GCM must not use a vector twice with the same key, so each text gets a new one.
      const vector = randomBytes(VECTOR_BYTES);
      const cipher = createCipheriv('aes-256-gcm', key, vector);
      const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      // The tag exists only after final. A text of 3 bytes becomes 12 + 16 + 3 = 31.
      return Buffer.concat([vector, cipher.getAuthTag(), sealed]);
    },
    async unseal(bytes) {
      key ??= readKey();
      const vector = bytes.subarray(0, VECTOR_BYTES);
      const tag = bytes.subarray(VECTOR_BYTES, VECTOR_BYTES + TAG_BYTES);
      const cipher = createDecipheriv('aes-256-gcm', key, vector).setAuthTag(tag);
      const text = cipher.update(bytes.subarray(VECTOR_BYTES + TAG_BYTES));
      // final throws if the tag does not match, so changed bytes or another key give no text.
      return Buffer.concat([text, cipher.final()]).toString('utf8');
    },
  };
}
