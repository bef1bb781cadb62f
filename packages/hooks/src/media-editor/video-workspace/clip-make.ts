import { waitForSite } from '@velmora/core/http/check-site';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import { failureOf } from '@velmora/core/http/request-failures';
import { hasSameJson } from '@velmora/core/json/has-same-json';
import {
  clipEndpoints,
  type ClipMakeRequest,
  type ClipState,
} from '@velmora/core/media-editor/video-workspace/clip-endpoints';
import {
  CLIP_FAILED,
  CLIP_TOO_SLOW,
  CLIP_UNSURE,
  clipMakeProblem,
  clipRefusalWords,
} from '@velmora/core/media-editor/video-workspace/clip-words';
import type {
  ShownClipSettings,
  VideoCard,
  VideoClip,
} from '@velmora/core/media-editor/video-workspace/video-card';
import { siteTimers } from '@velmora/core/time/site-time';
import type { Timers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import { dataUrlOf } from '@velmora/core/web/platform/data-url-of';
import { preparedFiles } from '../make/prepared-files';
import type { AwaitedClips } from './awaited-clips';
import { videoCardWithId, type VideoWorkspaceStore } from './video-workspace-store';

/** The pause before each status request. */
export const POLL_MS = 5000;
/** How long the program asks for a clip before it gives up. */
export const MOST_MAKE_MS = 15 * 60_000;
/** The time limit of one status request. */
const STATUS_TIMEOUT_MS = 30_000;
/** How many status requests in a row may fail. This equals three minutes without a connection. */
export const MOST_FAILED_READS = 36;

export interface ClipMakeParts {
  http: HttpClient;
  store: VideoWorkspaceStore;
  timers?: Pick<Timers, 'after' | 'now'>;
  toDataUrl?(file: File): Promise<string>;
  awaited: AwaitedClips;
}

/**
 * Generates a clip with the values that the card shows when the function is called:
 *
 *     start            the site takes the points and begins a job
 *     ask, every 5 s   until the clip is done; only then does the site keep it as an asset
 *
 * The result is added by the id of the card. If the card was removed, the status is still requested, because the clip
 * is already paid.
 */
export async function makeClip(
  { http, store, timers = siteTimers, toDataUrl = dataUrlOf, awaited }: ClipMakeParts,
  cardId: string,
  shown: ShownClipSettings,
  credentialId: string | null,
): Promise<void> {
  const card = videoCardWithId(store.getState(), cardId);
  if (!card || card.status === 'generating') return;
  const update = (changes: Partial<VideoCard>) => store.getState().update(cardId, changes);
  const error = clipMakeProblem(card, shown.mode);
  if (error !== null) {
    update({ error });
    return;
  }

  update({ status: 'generating', error: null, results: [] });
  update(await outcomeOfMake(card, { http, store, timers, toDataUrl, awaited }, shown, credentialId));
}

async function outcomeOfMake(
  card: VideoCard,
  { http, store, timers, toDataUrl, awaited }: Required<ClipMakeParts>,
  shown: ShownClipSettings,
  credentialId: string | null,
): Promise<Partial<VideoCard>> {
  let request: ClipMakeRequest;
  try {
    request = await clipMakeRequest(card, shown, credentialId, toDataUrl);
  } catch (error) {
    return { status: 'error', error: (error as Error).message };
  }
  const lost = card.lostMake && hasSameJson(card.lostMake.request, request) ? card.lostMake : null;

  let taskId: string;
  try {
    if (!lost) {
      await waitForSite(http);
      // Nobody would see what a removed card has paid for.
      if (!videoCardWithId(store.getState(), card.id)) return {};
    }
    taskId = lost?.taskId ?? (await call(http, clipEndpoints.start, { body: request })).task_id;
  } catch (error) {
    logError('Failed to start generating a clip:', error);
    return { status: 'error', error: clipRefusalWords(error), lostMake: null };
  }

  awaited.add(taskId);
  const end = await waitForClip(http, taskId, timers);
  if ('clips' in end || !end.mayStillCome) awaited.remove(taskId);
  if ('clips' in end) return { status: 'success', results: end.clips, lostMake: null };
  // If the program has already given up this job once before, the job will never end. The person must then be able to
  // start a new one.
  const isHanging = end.words === CLIP_TOO_SLOW && lost !== null;
  const mayStillCome = end.mayStillCome && !isHanging;
  return { status: 'error', error: end.words, lostMake: mayStillCome ? { request, taskId } : null };
}

interface NoClip {
  words: string;
  /** Whether the site may still finish the clip. */
  mayStillCome: boolean;
}

/**
 * Requests the status of the clip until it is finished or has failed. Gives up when that takes too long, or when too
 * many requests in a row fail.
 */
export async function waitForClip(
  http: HttpClient,
  taskId: string,
  timers: Pick<Timers, 'after' | 'now'>,
): Promise<{ clips: VideoClip[] } | NoClip> {
  let failedReads = 0;
  // Counts the requests and not the time, because the computer may sleep meanwhile.
  for (let reads = 0; reads <= MOST_MAKE_MS / POLL_MS; reads++) {
    await new Promise<void>((resolve) => void timers.after(POLL_MS, resolve));
    try {
      const { status, message, clips } = await withinTime(
        () => readClipState(http, taskId),
        STATUS_TIMEOUT_MS,
        timers,
      );
      if (status === 'completed') return { clips: clips.map((clip) => videoClipOf(clip, timers.now())) };
      if (status === 'failed') return { words: message || CLIP_FAILED, mayStillCome: false };
      failedReads = 0;
    } catch (error) {
      failedReads += 1;
      const isLost = isTemporaryFailure(error);
      if (isLost && failedReads < MOST_FAILED_READS) continue;
      logError('Failed to read whether a clip is ready:', error);
      return isLost
        ? { words: CLIP_UNSURE, mayStillCome: true }
        : { words: clipRefusalWords(error), mayStillCome: false };
    }
  }
  return { words: CLIP_TOO_SLOW, mayStillCome: true };
}

/** Whether the status can be requested again: there was no response, or one that says nothing about the clip. */
function isTemporaryFailure(error: unknown): boolean {
  const status = failureOf(error)?.status;
  return status === undefined || status === 408 || status === 429 || status >= 500;
}

const readClipState = (http: HttpClient, id: string) => call(http, clipEndpoints.read, { params: { id } });

const videoClipOf = (
  { id, url, thumbnail_url, asset_id }: ClipState['clips'][number],
  timestamp: number,
): VideoClip => ({ id, url, thumbnailUrl: thumbnail_url, timestamp, asset_id, is_permanent: false });

async function clipMakeRequest(
  { localPrompt, localImages, localVideos }: VideoCard,
  { mode, model, aspectRatio, lastFrameImage, duration, resolution, sound }: ShownClipSettings,
  credentialId: string | null,
  toDataUrl: (file: File) => Promise<string>,
): Promise<ClipMakeRequest> {
  const [images, referenceVideos, [lastFrame = null]] = await Promise.all([
    preparedFiles(localImages, toDataUrl),
    preparedFiles(localVideos, toDataUrl),
    preparedFiles(lastFrameImage ? [lastFrameImage] : [], toDataUrl),
  ]);
  return {
    mode: mode.id,
    model,
    prompt: localPrompt,
    aspect_ratio: aspectRatio,
    images,
    last_frame_image: lastFrame,
    ...(referenceVideos.length > 0 && { reference_videos: referenceVideos }),
    ...(duration !== null && { duration }),
    ...(resolution !== null && { resolution }),
    ...(sound !== null && { sound }),
    ...(credentialId !== null && { credential_id: credentialId }),
  };
}
