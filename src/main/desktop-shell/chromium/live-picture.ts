import { randomBytes } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import PAGE from './live-picture.html?raw';
import type { Session } from './protocol';

/** A page that can be looked at and used: a window of the program, or the computer's own browser. */
export interface PicturedPage {
  id: string;
  title: string;
  session: Session;
}

export interface LivePicture {
  /** Whoever has this address can use the program, so nobody can guess it. */
  readonly address: string;
  close(): void;
}

type Input =
  | { kind: 'text'; text: string }
  | { kind: 'key'; type: string; key: string; code: string; keyCode: number; modifiers: number }
  | { kind: 'answer'; accept: boolean }
  | ({ kind: 'mouse'; x: number; y: number } & Record<string, unknown>);

interface Frame {
  picture: Buffer;
  width: number;
  height: number;
}

/** Shows the program to a browser elsewhere, and lets it be used from there, where the computer has no screen. */
export async function startLivePicture(pages: () => PicturedPage[], port: number): Promise<LivePicture> {
  const key = randomBytes(12).toString('hex');
  const streams = new Map<Session, ReturnType<typeof streamOf>>();
  const server = createServer((request, response) => {
    answer(request, response).catch((error: unknown) => {
      console.warn('The live picture did not follow:', error);
      response.destroy();
    });
  });

  function streamFor(session: Session): ReturnType<typeof streamOf> {
    const stream = streams.get(session) ?? streamOf(session);
    streams.set(session, stream);
    return stream;
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const [, given, call = '', id] = (request.url ?? '').split('/');
    const page = pages().find((entry) => entry.id === id);
    if (given !== key) {
      response.writeHead(404).end();
    } else if (call === '') {
      response.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end(PAGE);
    } else if (call === 'pages') {
      const listed = pages().map(({ id: own, title, session }) => ({
        id: own,
        title,
        dialog: streamFor(session).dialog(),
      }));
      response.writeHead(200, { 'content-type': 'application/json' }).end(JSON.stringify(listed));
    } else if (!page) {
      response.writeHead(404).end();
    } else if (call === 'picture') {
      streamFor(page.session).addViewer(response);
    } else {
      const pieces: Buffer[] = [];
      for await (const piece of request) pieces.push(piece as Buffer);
      await streamFor(page.session).carryOut(JSON.parse(Buffer.concat(pieces).toString('utf8')) as Input);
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

function streamOf(session: Session) {
  const viewers = new Set<ServerResponse>();
  let last: Frame | undefined;
  let dialog: { type: string; message: string } | undefined;

  const quietly = (method: string, params?: object) =>
    void session.send(method, params).catch(() => undefined);

  // Without it, a page that asks in a box of the browser's would wait for ever.
  quietly('Page.enable');
  session.on<{ type: string; message: string }>('Page.javascriptDialogOpening', ({ type, message }) => {
    if (type !== 'beforeunload') dialog = { type, message };
  });
  session.on('Page.javascriptDialogClosed', () => {
    dialog = undefined;
  });
  session.on<{ data: string; sessionId: number; metadata: { deviceWidth: number; deviceHeight: number } }>(
    'Page.screencastFrame',
    ({ data, sessionId, metadata }) => {
      quietly('Page.screencastFrameAck', { sessionId });
      last = {
        picture: Buffer.from(data, 'base64'),
        width: metadata.deviceWidth,
        height: metadata.deviceHeight,
      };
      for (const viewer of viewers) writeFrame(viewer, last);
    },
  );

  /** The browser tells of changes alone, so a page that stands still is asked for its first picture. */
  async function takeFirst(): Promise<void> {
    const { cssVisualViewport: size } = await session.send<{
      cssVisualViewport: { clientWidth: number; clientHeight: number };
    }>('Page.getLayoutMetrics');
    const { data } = await session.send<{ data: string }>('Page.captureScreenshot', {
      format: 'jpeg',
      quality: 80,
    });
    show({ picture: Buffer.from(data, 'base64'), width: size.clientWidth, height: size.clientHeight });
  }

  function show(frame: Frame): void {
    last = frame;
    for (const viewer of viewers) writeFrame(viewer, frame);
  }

  return {
    dialog: () => dialog,
    addViewer(viewer: ServerResponse) {
      viewer.writeHead(200, { 'content-type': 'multipart/x-mixed-replace; boundary=frame' });
      viewer.write('--frame');
      if (viewers.size === 0) quietly('Page.startScreencast', { format: 'jpeg', quality: 80 });
      viewers.add(viewer);
      takeFirst().catch(() => undefined);
      viewer.on('close', () => {
        viewers.delete(viewer);
        if (viewers.size === 0) quietly('Page.stopScreencast');
      });
    },
    async carryOut(input: Input) {
      if (input.kind === 'text') {
        await session.send('Input.insertText', { text: input.text });
      } else if (input.kind === 'answer') {
        await session.send('Page.handleJavaScriptDialog', { accept: input.accept });
      } else if (input.kind === 'key') {
        const { type, key, code, keyCode, modifiers } = input;
        const text = type === 'keyDown' && key === 'Enter' ? '\r' : undefined;
        await session.send('Input.dispatchKeyEvent', {
          type,
          key,
          code,
          modifiers,
          text,
          windowsVirtualKeyCode: keyCode,
        });
      } else if (last) {
        const { kind: _kind, x, y, ...rest } = input;
        await session.send('Input.dispatchMouseEvent', { ...rest, x: x * last.width, y: y * last.height });
      }
    },
  };
}

/** A browser draws a picture once the next one is announced, so that is done at once. */
function writeFrame(viewer: ServerResponse, { picture }: Frame): void {
  viewer.write(`\r\ncontent-type: image/jpeg\r\ncontent-length: ${picture.length}\r\n\r\n`);
  viewer.write(picture);
  viewer.write('\r\n--frame');
}
