/*
 * Records the first screen into an MP4 file of the task's Environment, with one request that
 * starts the recording, a wait, and one that stops it. Both requests carry the same conversation
 * and Subtask, which is how the second names the recording to end. If the job is aborted, the stop
 * is sent outside the job instead.
 */
import { formatFileSize } from '@velmora/core/media-file/file-words';
import { MOST_RECORDING_SECONDS } from '@velmora/core/work-folder/folder-request-kinds';
import { setTimeout } from 'node:timers/promises';
import * as v from 'valibot';
import { JobFailure } from '../work/job-failure';
import type { Work } from '../work/work';
import { folderOf, inFolder } from './in-folder';
import { code } from './markdown';
import { matching, oneStepTask, type Order } from './order';
import { resultOf } from './result-of';

/**
 * Used when the message gives no number, as `matching` then passes ''. A typed 0 arrives as the
 * truthy string '0', so it reaches the range check and is refused.
 */
const DEFAULT_SECONDS = 5;

const startedShape = v.object({ path: v.string() });
const savedShape = v.object({ path: v.string(), bytes: v.number() });

export const recordingOrder: Order = {
  example: '錄製螢幕 5 秒',
  does: '把第一個螢幕錄成環境裡的 MP4 檔',
  read: matching(/^錄製螢幕(?:\s*(\d+)\s*秒)?。?$/, (seconds) =>
    oneStepTask('錄製螢幕', (work) => record(work, Number(seconds || DEFAULT_SECONDS))),
  ),
};

async function record(work: Work, seconds: number): Promise<void> {
  const { site, signal } = work;
  await work.say(`我來錄 ${seconds} 秒的螢幕。`);
  if (seconds < 1 || seconds > MOST_RECORDING_SECONDS)
    throw new JobFailure(`一次可以錄 1 到 ${MOST_RECORDING_SECONDS} 秒。`);

  // Looked up once, so that the stop goes to the Environment that holds the recording.
  const environment = folderOf(work);
  const owner = { conversation_id: work.conversationId, subtask_id: work.subtaskId! };
  const path = `錄影-${site.time().replace(/\D/g, '')}.mp4`;
  const start = { ...owner, screen: 1, path, most_seconds: seconds };
  const stop = { kind: 'stop_recording', arguments: owner } as const;
  const needs = { allowance: 'recordings', reason: `錄製螢幕 ${seconds} 秒` } as const;

  try {
    const use = { label: '開始錄影', environment, needs };
    resultOf(await inFolder(work, { kind: 'start_recording', arguments: start }, use), startedShape);
    // Rejects as soon as the job is aborted, which skips the normal stop below and leaves the work
    // to `finally`.
    await setTimeout(seconds * 1000, undefined, { signal });
  } finally {
    // A recording outlives the request that started it, so a stopped job must end it.
    if (signal.aborted && !site.closing.aborted)
      site.run(() => site.services.environments.ask({ ...stop, environmentId: environment.id }));
  }
  // The normal end. It passes no `needs`, so the person is not asked again in order to stop.
  const saved = resultOf(await inFolder(work, stop, { label: '停止錄影', environment }), savedShape);
  if (saved.bytes === 0) throw new JobFailure('沒有錄到任何畫面，請錄久一點。');
  await work.say(`錄好了，存在 ${code(saved.path)}（${formatFileSize(saved.bytes)}）。`);
}
