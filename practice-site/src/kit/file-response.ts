import type { IncomingHttpHeaders } from 'node:http';
import { found } from './refusal';
import type { Site } from './site';

/** Sends a stored file, or ends the request with a 404. A player asks for a range in the headers of its request. */
export function fileResponse({ files }: Site, id: string, { range }: IncomingHttpHeaders): Response {
  const bytes = found(files.bytes(id)) as Uint8Array<ArrayBuffer>;
  const headers = new Headers({
    'content-type': files.get(id)!.type,
    'accept-ranges': 'bytes',
    // An uploaded page or drawing must not run its scripts as the site.
    'content-security-policy': 'sandbox',
    'x-content-type-options': 'nosniff',
  });

  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(range ?? '') ?? [];
  if (!from && !to) return new Response(bytes, { headers });

  const start = from ? Number(from) : Math.max(0, bytes.length - Number(to));
  const end = from && to ? Math.min(Number(to) + 1, bytes.length) : bytes.length;
  if (start >= end)
    return new Response(null, { status: 416, headers: { 'content-range': `bytes */${bytes.length}` } });
  headers.set('content-range', `bytes ${start}-${end - 1}/${bytes.length}`);
  return new Response(bytes.subarray(start, end), { status: 206, headers });
}
