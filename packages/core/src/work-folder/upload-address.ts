import * as v from 'valibot';
import { filledText } from './argument-readers';

/** The address for uploading a file. */
export const uploadAddressShape = v.object({
  id: filledText,
  url: v.pipe(v.string(), v.transform(uploadUrlOf), v.string('upload.url is no https address.')),
  headers: v.nullish(v.record(v.string(), v.string()), {}),
});

export type UploadAddress = v.InferOutput<typeof uploadAddressShape>;

/** Returns the normalised address. Null if the upload would not be encrypted, unless it stays on this computer. */
function uploadUrlOf(text: string): string | null {
  if (!URL.canParse(text)) return null;
  const { protocol, hostname, href } = new URL(text);
  const staysHere = protocol === 'http:' && (hostname === 'localhost' || hostname === '127.0.0.1');
  return protocol === 'https:' || staysHere ? href : null;
}
