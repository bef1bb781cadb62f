// TypeScript's types lack these two.
declare const MediaStreamTrackProcessor: new (init: { track: MediaStreamTrack }) => {
  readable: ReadableStream<VideoFrame>;
};
declare const MediaStreamTrackGenerator: new (init: { kind: 'video' }) => MediaStreamTrack & {
  writable: WritableStream<VideoFrame>;
};

/** While nothing changes on the screen, no pictures come. Without this, the file would end there. */
const REPEAT_MS = 500;

/**
 * Returns a track whose pictures all have the size of the first one. An MP4 file has only one size, so after the person
 * has resized the recorded window, players would show nothing.
 */
export function inSameSize(track: MediaStreamTrack): MediaStreamTrack {
  let canvas: OffscreenCanvas | undefined;
  let repeating: ReturnType<typeof setInterval> | undefined;
  const fitting = new TransformStream<VideoFrame, VideoFrame>({
    transform(frame, controller) {
      const { displayWidth, displayHeight } = frame;
      let { timestamp } = frame;
      canvas ??= new OffscreenCanvas(displayWidth, displayHeight);
      const { width, height } = canvas;
      const scale = Math.min(width / displayWidth, height / displayHeight);
      const [fittedWidth, fittedHeight] = [displayWidth * scale, displayHeight * scale];
      const pen = canvas.getContext('2d')!;
      pen.fillRect(0, 0, width, height);
      pen.drawImage(frame, (width - fittedWidth) / 2, (height - fittedHeight) / 2, fittedWidth, fittedHeight);
      frame.close();

      const send = () => controller.enqueue(new VideoFrame(canvas!, { timestamp }));
      send();
      clearInterval(repeating);
      repeating = setInterval(() => {
        timestamp += REPEAT_MS * 1000;
        send();
      }, REPEAT_MS);
    },
    flush: () => clearInterval(repeating),
  });
  const fitted = new MediaStreamTrackGenerator({ kind: 'video' });
  void new MediaStreamTrackProcessor({ track }).readable.pipeThrough(fitting).pipeTo(fitted.writable);
  return fitted;
}
