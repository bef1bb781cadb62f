import type { IncomingHttpHeaders } from 'node:http';
import { found } from './refusal';
import type { Site } from './site';

export interface FileResponseOptions {
  /** The request's headers, so that a player can ask for a range. */
  headers?: IncomingHttpHeaders;
  /** Tells the browser to save the file under this name. */
  downloadAs?: string;
}

/** Sends a stored file, or ends the request with a 404. */
export function fileResponse({ files }: Site, id: string, options: FileResponseOptions = {}): Response {
  const bytes = found(files.bytes(id)) as Uint8Array<ArrayBuffer>;
  const headers = new Headers({
    'content-type': files.get(id)!.type,
    'accept-ranges': 'bytes',
    // An uploaded page or drawing must not run its scripts as the site.
    'content-security-policy': 'sandbox',
    'x-content-type-options': 'nosniff',
  });
  if (options.downloadAs !== undefined)
    headers.set(
      'content-disposition',
      `attachment; filename*=UTF-8''${encodeURIComponent(options.downloadAs)}`,
    );

  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(options.headers?.range ?? '') ?? [];
  if (!from && !to) return new Response(bytes, { headers });

  const start = from ? Number(from) : Math.max(0, bytes.length - Number(to));
  const end = from && to ? Math.min(Number(to) + 1, bytes.length) : bytes.length;
  if (start >= end)
    return new Response(null, { status: 416, headers: { 'content-range': `bytes */${bytes.length}` } });
  headers.set('content-range', `bytes ${start}-${end - 1}/${bytes.length}`);
  return new Response(bytes.subarray(start, end), { status: 206, headers });
}
