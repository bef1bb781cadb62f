/*
 * Answers requests for the program's own origin from the folder of built pages. The returned
 * handler turns away foreign addresses, lets `resolveAppFile` sort the path, and then sends a 404,
 * a rewritten HTML page or the file just as it was read.
 */
import { extname, join } from 'node:path';
import { escapeHtml } from '@velmora/core/text/html-escape';
import { isOwnAddress } from '../app-origin';
import { resolveAppFile } from './resolve-app-file';

export interface AppSchemeOptions {
  readonly pageFolder: string;
  readonly contentSecurityPolicy: string;
  /** Every page gets it in its `<meta name="site-address">`. */
  readonly siteAddress: string;
  readAsResponse(filePath: string): Promise<Response>;
}

/** Serves the built pages under the program's own origin. */
export function createAppSchemeHandler(options: AppSchemeOptions): (request: Request) => Promise<Response> {
  const { pageFolder, contentSecurityPolicy, siteAddress, readAsResponse } = options;
  const siteMeta = `<meta name="site-address" content="${escapeHtml(siteAddress)}" />`;

  async function page(filePath: string): Promise<Response> {
    const file = await readAsResponse(filePath);
    const headers = new Headers(file.headers);
    // The added tag makes the body longer than the file, so the file's length would be wrong.
    headers.delete('content-length');
    headers.set('content-type', 'text/html; charset=utf-8');
    headers.set('content-security-policy', contentSecurityPolicy);
    // The replacement is a function because `$&` and similar signs in a replacement string would
    // be expanded. A page without a literal `<head>` gets no site address.
    const html = (await file.text()).replace('<head>', (head) => head + siteMeta);
    return new Response(html, { status: 200, headers });
  }

  return async (request) => {
    if (!isOwnAddress(request.url)) return missing();
    const found = resolveAppFile(pageFolder, new URL(request.url).pathname);
    if (found.kind === 'missing') return missing();
    if (found.kind === 'page') return page(join(pageFolder, 'index.html'));
    return extname(found.path) === '.html' ? page(found.path) : readAsResponse(found.path);
  };
}

const missing = () => new Response(null, { status: 404 });
