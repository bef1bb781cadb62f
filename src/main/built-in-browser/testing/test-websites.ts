import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';

export type Respond = (request: IncomingMessage, response: ServerResponse) => void;

/** Serves websites to a browser that resolves every host ending in ".test" to this computer. */
export interface TestWebsites {
  /** Serves this HTML, or whatever the `Respond` function writes, and returns its address. */
  serve(content: string | Respond, host?: string): string;
  close(): void;
}

export const TEST_HOST_RULES =
  '--host-resolver-rules=MAP *.test 127.0.0.1, MAP * ~NOTFOUND, EXCLUDE 127.0.0.1';

export const HTML_TYPE = { 'content-type': 'text/html; charset=utf-8' };

export async function startTestWebsites(): Promise<TestWebsites> {
  const contents = new Map<string, string | Respond>();
  const server = createServer((request, response) => {
    const content = contents.get(request.url!.split('?')[0]!);
    if (typeof content === 'function') content(request, response);
    else
      response.writeHead(content === undefined ? 404 : 200, HTML_TYPE).end(`<!doctype html>${content ?? ''}`);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;

  return {
    serve(content, host = 'shop.test') {
      const path = `/page-${contents.size}`;
      contents.set(path, content);
      return `http://${host}:${port}${path}`;
    },
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}
