/*
 * Converts between bytes and base64 text that fits into a URL without escaping.
 */
import { bytesToBase64 } from '../text/base64';

export const bytesToBase64Url = (bytes: Uint8Array): string =>
  bytesToBase64(bytes).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');

/**
 * `atob` also accepts text without padding, so the removed `=` need not be restored.
 */
export const bytesOfBase64Url = (text: string): Uint8Array =>
  Uint8Array.from(atob(text.replaceAll('-', '+').replaceAll('_', '/')), (character) =>
    character.charCodeAt(0),
  );
