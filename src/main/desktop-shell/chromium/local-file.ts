import { open } from 'node:fs/promises';
import { extname } from 'node:path';
import { Readable } from 'node:stream';

const TYPES: Record<string, string> = {
  '.css': 'text/css',
  '.gif': 'image/gif',
  '.html': 'text/html',
  '.ico': 'image/x-icon',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.mjs': 'text/javascript',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webmanifest': 'application/manifest+json',
  '.webp': 'image/webp',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
};

/** Returns a file of this computer as a streamed response. */
export async function localFileResponse(filePath: string): Promise<Response> {
  const file = await open(filePath);
  try {
    const { size } = await file.stat();
    const headers = {
      'content-type': TYPES[extname(filePath).toLowerCase()] ?? 'application/octet-stream',
      'content-length': String(size),
    };
    return new Response(Readable.toWeb(file.createReadStream()) as ReadableStream, { headers });
  } catch (error) {
    await file.close();
    throw error;
  }
}
