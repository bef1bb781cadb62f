import { urlPath } from './media-addresses';

const FALLBACK_NAME = 'pasted';

export function nameFromUrl(url: string): string {
  return urlPath(url).split('/').at(-1)?.trim() || FALLBACK_NAME;
}

/** Returns the file in a base64 data URL, or null if the address is not one or is invalid. */
export function dataUriToFile(uri: string, name: string): File | null {
  const [, mime, payload] = /^data:([^;,]*);base64,(.*)$/s.exec(uri) ?? [];
  if (mime === undefined || payload === undefined) return null;
  try {
    const bytes = Uint8Array.from(atob(payload), (character) => character.charCodeAt(0));
    return new File([bytes], withEnding(name, mime), { type: mime });
  } catch {
    return null;
  }
}

function withEnding(name: string, mime: string): string {
  const ending = mime.split('/').at(-1);
  return name.includes('.') || !ending ? name : `${name}.${ending}`;
}
