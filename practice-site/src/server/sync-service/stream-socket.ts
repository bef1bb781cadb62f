import { deserializeFrame, ErrorCodes, Flags, FrameTypes, serializeFrame, type Frame } from 'rsocket-core';
import type { WebSocket } from 'ws';

/** The client's one request on a socket: `send` waits until the client asks for more. */
export interface StreamRequest {
  data: Buffer;
  /** Returns false once the client is gone. */
  send(data: Uint8Array): Promise<boolean>;
  refuse(reason: string): void;
  /** Settles when the client is gone. */
  gone: Promise<void>;
}

export interface StreamHandler {
  /** Returns the reason why the client is refused, or null. */
  refuse(setup: Buffer): string | null;
  follow(request: StreamRequest): Promise<void>;
  onFault(error: unknown): void;
}

/** Speaks as much RSocket as the sync client needs: a set-up, keep-alives and one stream of answers. */
export function serveStream(socket: WebSocket, { refuse, follow, onFault }: StreamHandler): void {
  let credit = 0;
  let wake = () => {};
  let isGone = false;
  const gone = new Promise<void>((resolve) => socket.once('close', () => resolve()));

  const send = (frame: Frame) => socket.send(serializeFrame(frame));
  const end = () => {
    isGone = true;
    wake();
  };
  const fail = (streamId: number, code: number, message: string) =>
    send({ type: FrameTypes.ERROR, flags: Flags.NONE, streamId, code, message });

  const answer = async (streamId: number, data: Uint8Array) => {
    while (credit === 0 && !isGone) await new Promise<void>((resolve) => (wake = resolve));
    if (isGone) return false;
    credit--;
    send({
      type: FrameTypes.PAYLOAD,
      flags: Flags.NEXT,
      streamId,
      data: Buffer.from(data),
      metadata: undefined,
    });
    return true;
  };

  const receive = (frame: Frame) => {
    switch (frame.type) {
      case FrameTypes.SETUP: {
        const reason = refuse(frame.metadata ?? Buffer.alloc(0));
        if (reason === null) return;
        fail(0, ErrorCodes.REJECTED_SETUP, reason);
        socket.close();
        return;
      }
      case FrameTypes.KEEPALIVE:
        if (Flags.hasRespond(frame.flags)) send({ ...frame, flags: Flags.NONE });
        return;
      case FrameTypes.REQUEST_STREAM: {
        credit = frame.requestN;
        const { streamId, data } = frame;
        follow({
          data: data ?? Buffer.alloc(0),
          send: (bytes) => answer(streamId, bytes),
          refuse: (reason) => fail(streamId, ErrorCodes.APPLICATION_ERROR, reason),
          gone,
        })
          .catch(onFault)
          .finally(() => socket.close());
        return;
      }
      case FrameTypes.REQUEST_N:
        credit += frame.requestN;
        wake();
        return;
      case FrameTypes.CANCEL:
        end();
    }
  };

  socket.on('message', (bytes: Buffer) => receive(deserializeFrame(bytes)));
  socket.on('close', end);
  socket.on('error', end);
}
