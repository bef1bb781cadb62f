import { expect, onTestFinished, test, vi } from 'vitest';
import { createRecorder, type RecorderParts } from './recorder';

const SETTINGS = {
  sourceId: 'screen:1',
  mostWidth: 320,
  mostHeight: 240,
  frames: 30,
  bits: 500_000,
  chunkMs: 100,
};

/** Uses the real encoder, with a canvas that keeps changing as its source. */
function open(parts: Partial<RecorderParts> = {}) {
  const canvas = Object.assign(document.createElement('canvas'), { width: 320, height: 240 });
  const pen = canvas.getContext('2d')!;
  const painting = setInterval(() => pen.fillRect(Math.random() * 320, Math.random() * 240, 9, 9), 20);
  onTestFinished(() => clearInterval(painting));
  const stream = canvas.captureStream();
  const sent: (Uint8Array | ArrayBuffer | 'ended')[] = [];
  const recorder = createRecorder({
    capture: async () => stream,
    MediaRecorder,
    bridge: { sendChunk: (bytes) => sent.push(bytes), ended: () => sent.push('ended') },
    ...parts,
  });
  return { recorder, sent, canvas, track: stream.getVideoTracks()[0]! };
}

test.each(['is stopped', 'loses its window'])(
  'a recording that %s sends its last piece, then ends once',
  async (how) => {
    const { recorder, sent, track } = open();
    expect(await Promise.all([recorder.start(SETTINGS), recorder.start(SETTINGS)])).toEqual([
      { ok: true },
      { ok: false },
    ]);
    await expect.poll(() => sent.length).toBeGreaterThan(1);

    if (how === 'is stopped') recorder.stop();
    else track.dispatchEvent(new Event('ended'));
    const before = sent.length;
    if (how === 'is stopped') recorder.stop();
    await expect.poll(() => sent).toContain('ended');

    expect(sent.indexOf('ended')).toBe(sent.length - 1);
    expect(sent.length).toBeGreaterThan(before + 1);
    expect(new TextDecoder().decode(sent[0]!.slice(4, 8) as Uint8Array)).toBe('ftyp');
    expect(track.readyState).toBe('ended');
  },
);

test('a start that fails stops capturing, and a stop then ends at once', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  class Refusing extends MediaRecorder {
    override start() {
      throw new Error('No encoder.');
    }
  }
  const { recorder, sent, track } = open({ MediaRecorder: Refusing });
  expect([await recorder.start(SETTINGS), track.readyState]).toEqual([{ ok: false }, 'ended']);
  recorder.stop();
  recorder.stop();
  await expect.poll(() => sent).toEqual(['ended']);
  expect(await open({ MediaRecorder: undefined }).recorder.start(SETTINGS)).toEqual({ ok: false });
});

test('a recording plays to its end although the window was resized meanwhile', async () => {
  const { recorder, sent, canvas } = open();
  await recorder.start(SETTINGS);
  await expect.poll(() => sent.length).toBeGreaterThan(2);
  const before = sent.length;
  Object.assign(canvas, { width: 500, height: 300 });
  await expect.poll(() => sent.length).toBeGreaterThan(before + 5);
  recorder.stop();
  await expect.poll(() => sent).toContain('ended');

  const video = document.createElement('video');
  const file = new Blob(sent.filter((piece) => piece !== 'ended') as BlobPart[], { type: 'video/mp4' });
  video.src = URL.createObjectURL(file);
  video.muted = true;
  const end = new Promise((resolve) => {
    video.onended = () => resolve('ended');
    video.onerror = () => resolve(video.error?.message);
  });
  await video.play();
  expect(await end).toBe('ended');
});

test('a recording goes on while nothing changes on the screen', async () => {
  const still = document.createElement('canvas');
  still.getContext('2d')!.fillRect(0, 0, 9, 9);
  const { recorder, sent } = open({ capture: async () => still.captureStream() });
  await recorder.start(SETTINGS);
  await expect.poll(() => sent.length, { timeout: 5000 }).toBeGreaterThan(3);
  recorder.stop();
  await expect.poll(() => sent).toContain('ended');
});
