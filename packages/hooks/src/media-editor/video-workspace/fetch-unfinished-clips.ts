/*
 * Polls all remembered jobs side by side and tells the person once how many clips were finished.
 * Each job leaves the remembered ids as soon as its outcome is settled, whether that is a clip or
 * a failure.
 */
import type { HttpClient } from '@velmora/core/http/http-client';
import { CLIP_TOO_SLOW, clipsFinishedWords } from '@velmora/core/media-editor/video-workspace/clip-words';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { Notify } from '../frame/media-editor-notify';
import type { AwaitedClips } from './awaited-clips';
import { waitForClip } from './clip-make';

export interface UnfinishedClipParts {
  http: HttpClient;
  notify: Notify;
  awaited: AwaitedClips;
  timers?: Pick<Timers, 'after' | 'now'>;
}

/** Fetches the clips that were being generated when the window was closed. They are already paid, and become assets. */
export async function fetchUnfinishedClips({
  http,
  notify,
  awaited,
  timers = systemTimers,
}: UnfinishedClipParts): Promise<void> {
  const areDone = await Promise.all(
    awaited.ids().map(async (id) => {
      const end = await waitForClip(http, id, timers);
      // Too many failed requests in a row prove nothing about the job, so its id stays for a later
      // attempt. A job that ran out of time also may still come, but is dropped here, or it would
      // be polled in vain again.
      const isLost = 'words' in end && end.mayStillCome && end.words !== CLIP_TOO_SLOW;
      if (!isLost) awaited.remove(id);
      return 'clips' in end;
    }),
  );
  const count = areDone.filter(Boolean).length;
  if (count > 0) notify(clipsFinishedWords(count), 'success');
}
