import { readFile } from 'node:fs/promises';
import { chromium, type Browser, type Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { chromiumPath } from '../scripts/chromium-path.mjs';
import type { PlatformServicesPage } from './platform-services/page';
import { servePage } from './platform-services/serve-page';

// What runs inside the page reads its services as globals.
declare const pictureWork: PlatformServicesPage['pictureWork'];
declare const soundPlaying: PlatformServicesPage['soundPlaying'];
declare const voiceRecording: PlatformServicesPage['voiceRecording'];

let site: Awaited<ReturnType<typeof servePage>>;
let browser: Browser;
let page: Page;
const pageErrors: string[] = [];

beforeAll(async () => {
  site = await servePage();
  browser = await chromium.launch({
    executablePath: chromiumPath(),
    args: [
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      '--autoplay-policy=no-user-gesture-required',
    ],
  });
  page = await browser.newPage();
  page.on('console', (message) => {
    if (message.type() === 'error') pageErrors.push(message.text());
  });
  page.on('pageerror', (error) => void pageErrors.push(String(error)));
  await page.goto(site.address);
});
afterAll(async () => {
  await browser?.close();
  site?.close();
});

beforeEach(() => {
  pageErrors.length = 0;
  site.asked.length = 0;
});
afterEach(() => expect(pageErrors).toEqual([]));

/** A file beside the page, in base64. */
const fixture = (name: string) => readFile(new URL(`platform-services/${name}`, import.meta.url), 'base64');

/** Draws the picture at the address and reads the colours of some of its points. */
async function lookAt(address: string, points: [x: number, y: number][]) {
  return page.evaluate(
    async ([src, places]) => {
      const image = new Image();
      image.src = src;
      await image.decode();
      const canvas = new OffscreenCanvas(image.width, image.height);
      const pen = canvas.getContext('2d')!;
      pen.drawImage(image, 0, 0);
      const names = places.map(([x, y]) => {
        const [red, green, blue, alpha] = pen.getImageData(x, y, 1, 1).data as unknown as number[];
        if (alpha! < 128) return 'clear';
        if (Math.min(red!, green!, blue!) > 200) return 'white';
        return red! > blue! ? 'red' : 'blue';
      });
      return { size: [image.width, image.height], colours: names };
    },
    [address, points] as const,
  );
}

test('a HEIC photo becomes a JPEG under the Content Security Policy of the pages, by a decoder that loads on its first use', async () => {
  const photo = await fixture('half-red-half-blue.heic');
  const convert = (name: string) =>
    page.evaluate(
      async ([bytes, given]) => {
        const picture = new File([Uint8Array.from(atob(bytes), (each) => each.charCodeAt(0))], given);
        const jpeg = await pictureWork.convertHeic(picture);
        return { name: jpeg.name, type: jpeg.type, address: URL.createObjectURL(jpeg) };
      },
      [photo, name] as const,
    );

  expect(await convert('note.txt')).toMatchObject({ name: 'note.txt' });
  expect(site.asked).toEqual([]);
  const jpeg = await convert('IMG_1.HEIC');
  expect(jpeg).toMatchObject({ name: 'IMG_1.jpg', type: 'image/jpeg' });
  expect(
    await lookAt(jpeg.address, [
      [4, 12],
      [28, 12],
    ]),
  ).toEqual({ size: [32, 24], colours: ['red', 'blue'] });
  expect(site.asked).toEqual([expect.stringMatching(/heic/)]);
});

test('a large picture is shrunk in a worker that loads the compressor from the program itself', async () => {
  const shrunk = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(2600, 600);
    const pen = canvas.getContext('2d')!;
    const noise = pen.createImageData(2600, 600);
    for (let at = 0; at < noise.data.length; at++) noise.data[at] = at % 4 === 3 ? 255 : Math.random() * 255;
    pen.putImageData(noise, 0, 0);
    const picture = new File([await canvas.convertToBlob({ type: 'image/jpeg', quality: 1 })], 'large.jpg', {
      type: 'image/jpeg',
    });
    const prepared = await pictureWork.prepareForUpload(picture);
    const { width } = await createImageBitmap(prepared);
    const { name, type, size } = prepared;
    return { was: picture.size, size, width, name, type, isFile: prepared instanceof File };
  });
  expect(shrunk).toMatchObject({ name: 'large.jpg', type: 'image/jpeg', isFile: true });
  expect(shrunk.was).toBeGreaterThan(2097152);
  expect(shrunk.size).toBeLessThanOrEqual(2097152);
  expect(shrunk.width).toBeLessThanOrEqual(2048);
  expect(site.asked.filter((path) => /browser-image-compression/.test(path))).toHaveLength(2);
});

test('a download with another aspect ratio keeps the middle of the picture, and a JPEG is white where the picture was transparent', async () => {
  const [cut, onWhite] = await page.evaluate(async () => {
    // The upper half is transparent. The lower half is blue, with 50 red pixels on either side.
    const canvas = new OffscreenCanvas(400, 300);
    const pen = canvas.getContext('2d')!;
    pen.fillStyle = 'red';
    pen.fillRect(0, 150, 400, 150);
    pen.fillStyle = 'blue';
    pen.fillRect(50, 150, 300, 150);
    const picture = await canvas.convertToBlob();
    const shape = { width: 100, height: 100, keepAspectRatio: false };
    return [
      URL.createObjectURL(await pictureWork.convertForDownload(picture, shape)),
      URL.createObjectURL(await pictureWork.convertForDownload(picture, { format: 'jpeg' })),
    ];
  });
  expect(
    await lookAt(cut!, [
      [2, 90],
      [97, 90],
      [50, 10],
    ]),
  ).toEqual({
    size: [100, 100],
    colours: ['blue', 'blue', 'clear'],
  });
  expect(
    await lookAt(onWhite!, [
      [10, 250],
      [200, 250],
      [200, 20],
    ]),
  ).toEqual({
    size: [400, 300],
    colours: ['red', 'blue', 'white'],
  });
});

test('a download in full quality keeps every colour', async () => {
  const colours = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(128, 128);
    const pen = canvas.getContext('2d')!;
    const picture = pen.createImageData(128, 128);
    const pixels = new Uint32Array(picture.data.buffer);
    for (let at = 0; at < pixels.length; at++) pixels[at] = 0xff000000 + at * 1000;
    pen.putImageData(picture, 0, 0);

    const saved = await pictureWork.convertForDownload(await canvas.convertToBlob(), {
      compressionLevel: 'original',
    });
    pen.drawImage(await createImageBitmap(saved), 0, 0);
    return new Set(new Uint32Array(pen.getImageData(0, 0, 128, 128).data.buffer)).size;
  });
  expect(colours).toBe(128 * 128);
});

test('a reference picture for an AI model becomes a small JPEG, an SVG stays as it is, and the first frame of a clip can be read', async () => {
  const clip = await fixture('red-then-blue.webm');
  const [small, drawing, frame] = await page.evaluate(async (address) => {
    const canvas = new OffscreenCanvas(1600, 800);
    const pen = canvas.getContext('2d')!;
    pen.fillStyle = 'red';
    pen.fillRect(0, 0, 1600, 800);
    const svg = new File(['<svg xmlns="http://www.w3.org/2000/svg"/>'], 'a.svg', { type: 'image/svg+xml' });
    return [
      await pictureWork.toReferenceDataUrl(
        new File([await canvas.convertToBlob()], 'a.png', { type: 'image/png' }),
      ),
      await pictureWork.toReferenceDataUrl(svg),
      await pictureWork.firstFrameOf(await (await fetch(address)).blob()),
    ];
  }, `data:video/webm;base64,${clip}`);
  expect(small).toMatch(/^data:image\/jpeg;base64,/);
  expect(await lookAt(small!, [[5, 5]])).toEqual({ size: [1024, 512], colours: ['red'] });
  expect(Buffer.from(drawing!.split(',')[1]!, 'base64').toString()).toBe(
    '<svg xmlns="http://www.w3.org/2000/svg"/>',
  );
  expect(await lookAt(frame!, [[5, 5]])).toEqual({ size: [64, 32], colours: ['red'] });
});

test('a recording returns its file even if the microphone is gone, and always releases the microphone', async () => {
  const takes = await page.evaluate(async () => {
    const recorders: MediaRecorder[] = [];
    const start = MediaRecorder.prototype.start;
    MediaRecorder.prototype.start = function () {
      recorders.push(this);
      start.call(this);
    };
    const untilItHoldsSound = (recorder: MediaRecorder) =>
      new Promise<void>((resolve) => {
        recorder.addEventListener('dataavailable', ({ data }) => {
          if (data.size > 0) resolve();
          else recorder.requestData();
        });
        recorder.requestData();
      });
    const take = async (meanwhile?: (recorder: MediaRecorder) => Promise<void>) => {
      await voiceRecording.start();
      const recorder = recorders.at(-1)!;
      await untilItHoldsSound(recorder);
      await meanwhile?.(recorder);
      const file = await voiceRecording.stop();
      return { name: file.name, type: file.type, holdsSound: file.size > 100 };
    };
    const whole = await take();
    const unplugged = await take(
      (recorder) =>
        new Promise((resolve) => {
          recorder.addEventListener('stop', () => resolve());
          recorder.stream.getTracks().forEach((track) => track.stop());
        }),
    );
    await voiceRecording.start();
    await voiceRecording.start();
    voiceRecording.cancel();
    const trackStates = recorders.flatMap(({ stream }) =>
      stream.getTracks().map((track) => track.readyState),
    );
    const nothing = await voiceRecording.stop().catch((error: Error) => error.message);
    return { whole, unplugged, trackStates, nothing };
  });
  const file = { name: 'recording.webm', type: 'audio/webm', holdsSound: true };
  expect(takes).toEqual({
    whole: file,
    unplugged: file,
    trackStates: ['ended', 'ended', 'ended', 'ended'],
    nothing: 'Nothing is being recorded.',
  });
});

test('a new clip stops the one that is playing, and one that cannot be played is reported', async () => {
  const ends = await page.evaluate(async () => {
    // Half a second of silence: 8000 samples of one byte a second.
    const header = [
      0x46464952,
      36 + 4000,
      0x45564157,
      0x20746d66,
      16,
      0x00010001,
      8000,
      8000,
      0x00080001,
      0x61746164,
      4000,
    ];
    const bytes = new Uint8Array(44 + 4000).fill(128);
    new Uint32Array(bytes.buffer, 0, 11).set(header);
    const clip = { audio: btoa(String.fromCharCode(...bytes)), mime: 'audio/wav' };

    const first = soundPlaying.play(clip, 1);
    const second = soundPlaying.play(clip, 1.5);
    const third = second.then(() => soundPlaying.play({ audio: btoa('noise'), mime: 'audio/wav' }, 1));
    const failure = await third.catch((error: Error) => error.name);
    const last = soundPlaying.play(clip, 1);
    soundPlaying.stop();
    soundPlaying.stop();
    return [await first, await second, failure, await last];
  });
  expect(ends).toEqual(['stopped', 'ended', 'NotSupportedError', 'stopped']);
});
