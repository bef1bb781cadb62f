import { randomBytes } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import PAGE from './live-picture.html?raw';
import { type Session, SessionGone } from './protocol';

/** A page that can be shown and used: a window of the program, or a page of the computer's own browser. */
export interface PicturedPage {
  id: string;
  title: string;
  session: Session;
  /** Pages of the computer's own browser have no close button of their own, so one must be added. */
  isOutside?: boolean;
}

export interface LivePicture {
  /** Contains a secret, because anybody who knows the address can use the program. */
  readonly address: string;
  close(): void;
}

type Input =
  | { kind: 'text'; text: string }
  | { kind: 'key'; type: string; key: string; code: string; keyCode: number; modifiers: number }
  | { kind: 'answer'; accept: boolean }
  | { kind: 'close' }
  | ({ kind: 'mouse'; x: number; y: number } & Record<string, unknown>);

/** On a computer without a screen, shows the program in a browser on another computer, where it can also be used. */
export async function startLivePicture(
  pages: () => PicturedPage[],
  /** The program's front page, and how often a page was brought to the front. */
  front: () => { front: string | undefined; raised: number },
  port: number,
): Promise<LivePicture> {
  const key = randomBytes(12).toString('hex');
  const views = new Map<Session, ReturnType<typeof followPage>>();
  const server = createServer((request, response) => {
    answer(request, response).catch((error: unknown) => {
      if (!(error instanceof SessionGone)) console.warn('A request of the live picture failed:', error);
      response.destroy();
    });
  });

  function viewOf(session: Session): ReturnType<typeof followPage> {
    const view = views.get(session) ?? followPage(session);
    views.set(session, view);
    return view;
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const [, givenKey, call = '', id] = (request.url ?? '').split('/');
    const page = pages().find((entry) => entry.id === id);
    if (givenKey !== key) {
      response.writeHead(404).end();
    } else if (call === '') {
      response.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end(PAGE);
    } else if (call === 'pages') {
      const listed = pages().map(({ id: own, title, session, isOutside }) => ({
        id: own,
        title,
        isOutside,
        dialog: viewOf(session).dialog(),
      }));
      response
        .writeHead(200, { 'content-type': 'application/json' })
        .end(JSON.stringify({ pages: listed, ...front() }));
    } else if (!page) {
      response.writeHead(404).end();
    } else if (call === 'picture') {
      const picture = await viewOf(page.session).take();
      if (picture) response.writeHead(200, { 'content-type': 'image/jpeg' }).end(picture);
      else response.writeHead(404).end();
    } else {
      const pieces: Buffer[] = [];
      for await (const piece of request) pieces.push(piece as Buffer);
      await viewOf(page.session).carryOut(JSON.parse(Buffer.concat(pieces).toString('utf8')) as Input);
      response.end();
    }
  }

  await new Promise<void>((resolve) => {
    server.once('error', () => server.listen(0, '127.0.0.1'));
    server.once('listening', resolve);
    server.listen(port, '127.0.0.1');
  });
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/${key}/`,
    close() {
      server.closeAllConnections();
      server.close();
    },
  };
}

function followPage(session: Session) {
  let size = { clientWidth: 0, clientHeight: 0 };
  let dialog: { type: string; message: string } | undefined;

  session.on<{ type: string; message: string }>('Page.javascriptDialogOpening', ({ type, message }) => {
    if (type !== 'beforeunload') dialog = { type, message };
  });
  session.on('Page.javascriptDialogClosed', () => {
    dialog = undefined;
  });
  // Without this, a page that opens a dialog of the browser would wait for ever.
  session.send('Page.enable').catch(() => undefined);

  async function capture(): Promise<Buffer> {
    const layout = await session.send<{ cssVisualViewport: typeof size }>('Page.getLayoutMetrics');
    size = layout.cssVisualViewport;
    const { data } = await session.send<{ data: string }>('Page.captureScreenshot', {
      format: 'jpeg',
      quality: 80,
    });
    return Buffer.from(data, 'base64');
  }

  return {
    dialog: () => dialog,
    /** Null if the page loads another document meanwhile, because the browser may then never respond. */
    take: () =>
      new Promise<Buffer | null>((resolve) => {
        const settle = (picture: Buffer | null) => {
          stop();
          resolve(picture);
        };
        const stop = session.on<{ frame: { parentId?: string } }>('Page.frameNavigated', ({ frame }) => {
          if (frame.parentId === undefined) settle(null);
        });
        capture().then(settle, () => settle(null));
      }),
    async carryOut(input: Input): Promise<void> {
      if (input.kind === 'text') {
        await session.send('Input.insertText', { text: input.text });
      } else if (input.kind === 'answer') {
        await session.send('Page.handleJavaScriptDialog', { accept: input.accept });
      } else if (input.kind === 'close') {
        await session.send('Page.close');
      } else if (input.kind === 'key') {
        const { kind: _kind, keyCode, ...rest } = input;
        const text = input.type === 'keyDown' && input.key === 'Enter' ? '\r' : undefined;
        await session.send('Input.dispatchKeyEvent', { ...rest, text, windowsVirtualKeyCode: keyCode });
      } else {
        const { kind: _kind, x, y, ...rest } = input;
        const at = { x: x * size.clientWidth, y: y * size.clientHeight };
        await session.send('Input.dispatchMouseEvent', { ...rest, ...at });
      }
    },
  };
}
