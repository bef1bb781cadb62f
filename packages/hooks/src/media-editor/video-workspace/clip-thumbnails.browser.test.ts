/*
 * Checks the thumbnail store twice: once with a clip that is really generated and decoded by the
 * browser, and once with a hand-driven frame grabber. The first test follows a clip from the start
 * request through its status to a playing video and a JPEG data URL. The second decides itself
 * when each grab succeeds or fails, so that overlapping `sync` calls meet in a known order.
 */
import { call } from '@velmora/core/http/endpoint';
import { clipEndpoints } from '@velmora/core/media-editor/video-workspace/clip-endpoints';
import { createBrowserPictureWork } from '@velmora/core/web/platform/browser-picture-work';
import { openDevice } from '@velmora/test-kit/site/open-device';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { createClipThumbnails } from './clip-thumbnails';

test('a generated clip plays with its own proportions and length, and its first frame becomes its thumbnail', async () => {
  const { http } = await openDevice({ seed: ['mediaEditor'] });
  const body = {
    mode: 'text-to-video',
    model: 'practice-film',
    prompt: '河邊',
    aspect_ratio: '9:16',
    images: [],
    last_frame_image: null,
    duration: '5',
    resolution: '720p',
  };
  const { task_id: id } = await call(http, clipEndpoints.start, { body });
  let state = await call(http, clipEndpoints.read, { params: { id } });
  // The start request returns only a task id, and the list of clips stays empty until the job is
  // done. The `clip!` uses below rely on this loop.
  while (state.clips.length === 0) state = await call(http, clipEndpoints.read, { params: { id } });
  const [clip] = state.clips;

  const video = Object.assign(document.createElement('video'), { src: clip!.url, muted: true });
  // Before its data has loaded, a video reports a width of 0 and a duration of NaN. The expected
  // 144 by 256 is exactly the requested 9:16.
  await new Promise((resolve, reject) => {
    video.onloadeddata = resolve;
    video.onerror = () => reject(new Error(video.error?.message));
  });
  expect([video.videoWidth, video.videoHeight, video.duration]).toEqual([144, 256, 5]);

  const { firstFrameOf } = createBrowserPictureWork();
  const store = createClipThumbnails(async (url) => firstFrameOf(await (await fetch(url)).blob()));
  // A null `thumbnailUrl` forces the grab; an address from the site would be taken as it is.
  await store.getState().sync([{ id, url: clip!.url, thumbnailUrl: null }]);
  expect(store.getState().thumbnails.get(id)).toMatch(/^data:image\/jpeg/);
});

test('the thumbnail of a clip is made once, repeated after a failure, and ignored if the card was emptied', async () => {
  const { expectError } = watchConsoleErrors();
  const asked: string[] = [];
  let answer = (_picture: string | null) => {};
  const store = createClipThumbnails((url) => {
    asked.push(url);
    return new Promise((resolve, reject) => {
      answer = (picture) => (picture === null ? reject(new Error('unreadable')) : resolve(picture));
    });
  });
  const { sync } = store.getState();
  const pictures = () => Object.fromEntries(store.getState().thumbnails);
  const clip = (id: string, thumbnailUrl: string | null = null) => ({ id, url: id, thumbnailUrl });

  // Clip a brings its own thumbnail, so `sync` reaches the grab for b without waiting, and
  // `answer` already belongs to b when it is called below.
  const first = sync([clip('a', 'site.jpg'), clip('b')]);
  void sync([clip('b')]);
  answer(null);
  await first;
  await expectError('Failed to extract thumbnail:');
  expect([asked, pictures()]).toEqual([['b'], { a: 'site.jpg' }]);

  // The failure took b off the asked ids, so it is grabbed a second time. Emptying the list during
  // that grab makes the late picture worthless, and the map stays empty.
  const again = sync([clip('b')]);
  await sync([]);
  answer('late.jpg');
  await again;
  expect([asked, pictures()]).toEqual([['b', 'b'], {}]);
});
