/*
 * Tests the scheme handler together with the real path resolution and policy builder, on a small
 * page folder in the temporary directory. Only the reading of files is replaced. The first group
 * sends addresses through `serve` and looks at status, headers and body; the second compares the
 * policy text directly.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { createAppSchemeHandler } from './app-scheme-handler';
import { desktopContentSecurityPolicy } from './content-security-policy';

const SITE = 'https://site.test';
let folder: string;
let serve: (address: string) => Promise<Response>;

beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'velmora-pages-'));
  const pageFolder = join(folder, 'pages');
  mkdirSync(join(pageFolder, 'assets'), { recursive: true });
  writeFileSync(join(folder, 'secret.txt'), 'secret');
  // The path of this file begins with that of `pages`, so a prefix check without the separator
  // would count it as inside the folder.
  writeFileSync(join(folder, 'pages-beside.txt'), 'secret');
  writeFileSync(join(pageFolder, 'index.html'), '<!doctype html><head></head>main page');
  writeFileSync(join(pageFolder, 'find-bar.html'), '<!doctype html><head></head>find bar');
  writeFileSync(join(pageFolder, 'assets', 'index-a1.js'), 'script');
  const handler = createAppSchemeHandler({
    pageFolder,
    siteAddress: SITE,
    contentSecurityPolicy: desktopContentSecurityPolicy(SITE),
    // The made-up type shows which way a response took: it survives on a file that is passed
    // through, while a page gets `text/html` in its place.
    readAsResponse: async (path) =>
      new Response(readFileSync(path), { headers: { 'content-type': 'of/the-file' } }),
  });
  // The handler reads only `url`, so a plain object can stand for a request.
  serve = (address) => handler({ url: address } as Request);
});

afterAll(() => rmSync(folder, { recursive: true }));

describe('the response to an address of the program', () => {
  // None of these names an existing file, and they reach the main page by two ways: the first
  // segment is an app's name, or the last segment has no dot. For `/%00`, `statSync` throws on the
  // null character, which counts as no file.
  it.each([
    '/',
    '/ai-agent',
    '/board/setting/x',
    '/assets/none',
    '/%00',
    // An address inside an app never names a file, even if its last part looks like a file name.
    '/document/a.b',
    '/document/%E5%A0%B1%E5%91%8A-1.2',
  ])('%s: the main page with the policy and the site', async (path) => {
    const response = await serve(`app://velmora${path}`);
    expect(response.status).toBe(200);
    expect(response.headers.get('content-type')).toBe('text/html; charset=utf-8');
    expect(response.headers.get('content-security-policy')).toContain(
      "script-src 'self' 'wasm-unsafe-eval';",
    );
    const html = await response.text();
    expect(html).toContain('main page');
    expect(html).toContain('<meta name="site-address" content="https://site.test" />');
  });

  it('the file of another page, with the policy', async () => {
    const response = await serve('app://velmora/find-bar.html');
    expect(await response.text()).toContain('find bar');
    expect(response.headers.get('content-security-policy')).toContain("frame-src 'none'");
  });

  it('a script unchanged, without the policy', async () => {
    const response = await serve('app://velmora/assets/index-a1.js');
    expect(await response.text()).toBe('script');
    expect(response.headers.get('content-type')).toBe('of/the-file');
    expect(response.headers.has('content-security-policy')).toBe(false);
  });

  // An encoded slash keeps `..%2f` in one segment, so the URL parser leaves it alone and it
  // becomes `..` only when decoded. Any such segment is refused, even where the result lies inside
  // the folder: `assets%2f..%2findex.html` would lead to the existing `index.html`. `gone.js`
  // fails for its dot, `%E0%A4%A` because it cannot be decoded, and the last three for their
  // origin.
  it.each([
    'app://velmora/assets/gone.js',
    'app://velmora/%E0%A4%A',
    'app://velmora/a/%2e%2e%2fsecret.txt',
    'app://velmora/..%2f..%2fsecret.txt',
    'app://velmora/..%2fpages-beside.txt',
    'app://velmora/assets%2f..%2findex.html',
    'app://velmora/board/..%2f..%2fsecret.txt',
    'app://other/',
    'https://velmora/',
    'data:text/html,x',
  ])('%s: nothing', async (address) => {
    expect((await serve(address)).status).toBe(404);
  });
});

describe('the content security policy', () => {
  it('names the site and any secure address', () => {
    // The trailing slash of the site is gone in `connect-src`, because the policy uses the origin
    // of the address.
    expect(desktopContentSecurityPolicy('https://site.test/')).toBe(
      "default-src 'self'; script-src 'self' 'wasm-unsafe-eval'; style-src 'self' 'unsafe-inline'; " +
        "img-src 'self' data: blob: https:; font-src 'self' data:; media-src 'self' blob: https:; " +
        "connect-src 'self' https://site.test https: wss: data: blob:; worker-src 'self' blob:; " +
        "frame-src 'none'; frame-ancestors 'none'; base-uri 'self'; form-action 'self'; object-src 'none'",
    );
  });

  it('allows a site on this computer without encryption', () => {
    const policy = desktopContentSecurityPolicy('http://127.0.0.1:8123');
    // Pictures may come from the site's exact port only, while media and connections may use any
    // port of this computer.
    expect(policy).toContain("img-src 'self' data: blob: https: http://127.0.0.1:8123;");
    expect(policy).toContain("media-src 'self' blob: https: http://localhost:* http://127.0.0.1:*;");
    expect(policy).toContain(
      "connect-src 'self' http://127.0.0.1:8123 https: wss: data: blob: ws: http://localhost:* http://127.0.0.1:*;",
    );
  });
});
