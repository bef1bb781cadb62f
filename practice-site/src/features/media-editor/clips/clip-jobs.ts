import { createHash } from 'node:crypto';
import type { ClipMakeRequest, ClipState } from '@velmora/core/media-editor/video-workspace/clip-endpoints';
import { found, invalid } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import type { PersonRow } from '../../../shared/people';
import { chargePoints } from '../../../shared/points/point-charges';
import { POINT_PRICES } from '../../../shared/points/point-prices';
import { MEDIA_OPTIONS } from '../options';
import { chargeOfMake, FAILING_WORD } from '../payment';
import { sentPictures } from '../pictures/sent-pictures';
import { drawnClip } from './drawn-clip';

/** How many times the site responds that the clip is still being made, before it is done. */
export const ASKS_BEFORE_END = 2;

export interface ClipJob {
  id: string;
  personId: string;
  prompt: string;
  /** What the clip is drawn from: the prompt, and a hash of the pictures that were sent. */
  words: string;
  aspectRatio: string;
  seconds: number;
  /** The row of the charge, or null if the clip was paid for with a key. */
  chargeId: string | null;
  /** How often the person's window has asked whether the clip is done. */
  asks: number;
  /** Set once the clip is done. */
  assetId: string | null;
}

/** Returns the id of the job. Ends the request with a 422, and charges nothing, if the clip cannot be made. */
export function startClipJob(site: Site, person: PersonRow, request: ClipMakeRequest): string {
  const seconds = Number(request.duration ?? 5);
  const charge = chargeOf(site, person, request, seconds);
  const pictures = createHash('sha256');
  const sent = [...request.images, ...(request.last_frame_image ? [request.last_frame_image] : [])];
  for (const { bytes } of sentPictures(sent)) pictures.update(bytes);

  const charged =
    charge === null
      ? null
      : chargePoints(site, person.id, {
          kindLabel: '生成影片',
          charge,
          model: request.model,
          status: 'open',
        });
  return site.tables.clipJobs.add({
    personId: person.id,
    prompt: request.prompt.trim(),
    words: `${request.prompt}\n${pictures.digest('hex')}`,
    aspectRatio: request.aspect_ratio,
    seconds,
    chargeId: charged?.id ?? null,
    asks: 0,
    assetId: null,
  }).id;
}

/** The clip becomes an asset when the person first asks for it after it was done. */
export function clipStateFor(site: Site, personId: string, jobId: string): ClipState {
  const { tables, services, files } = site;
  const job = found(tables.clipJobs.find({ id: jobId, personId }), '找不到這部影片。');
  if (job.asks < ASKS_BEFORE_END) {
    tables.clipJobs.patch(jobId, { asks: job.asks + 1 });
    return { status: 'processing', message: null, clips: [] };
  }
  const settle = (status: 'settled' | 'abandoned') => {
    if (job.chargeId === null) return;
    tables.pointCharges.patch(job.chargeId, { status, ...(status === 'abandoned' && { charge: 0 }) });
  };
  if (job.prompt.includes(FAILING_WORD)) {
    settle('abandoned');
    return { status: 'failed', message: '模型做不出這部影片，點數已退回。換個說法再試一次。', clips: [] };
  }

  let assetId = job.assetId;
  if (assetId === null) {
    const { id } = services.assets.make({
      ownerId: personId,
      name: `${job.prompt.slice(0, 30) || '影片'}.mp4`,
      content: drawnClip(job),
      prompt: job.prompt || null,
      source: 'ai',
      isPermanent: false,
    });
    assetId = id;
    tables.clipJobs.patch(jobId, { assetId });
    settle('settled');
  }
  const { fileId } = found(tables.assets.get(assetId), '這部影片已經刪除了。');
  return {
    status: 'completed',
    message: null,
    clips: [{ id: assetId, url: files.urlOf(fileId), thumbnail_url: null, asset_id: assetId }],
  };
}

function chargeOf(site: Site, person: PersonRow, request: ClipMakeRequest, seconds: number): number | null {
  const model = MEDIA_OPTIONS.video_models.find(({ value }) => value === request.model);
  const mode = MEDIA_OPTIONS.video_modes.find(({ value }) => value === request.mode);
  if (!model) throw invalid({ model: ['沒有這個模型。'] });
  if (!mode) throw invalid({ mode: ['沒有這個生成模式。'] });
  if (request.prompt.trim() === '' && request.images.length === 0) {
    throw invalid({ prompt: ['請輸入提示詞。'] });
  }
  if (request.images.length > mode.max_images) {
    throw invalid({ images: [`這個模式最多用 ${mode.max_images} 張圖片。`] });
  }
  if ((request.reference_videos?.length ?? 0) > mode.max_videos) {
    throw invalid({ reference_videos: [`這個模式最多用 ${mode.max_videos} 部影片。`] });
  }
  if (request.last_frame_image && !model.supports_last_frame) {
    throw invalid({ last_frame_image: ['這個模型不能指定最後一幀。'] });
  }
  for (const [field, list, label] of [
    ['aspect_ratio', model.aspect_ratios, '比例'],
    ['duration', model.durations, '長度'],
    ['resolution', model.resolutions, '解析度'],
  ] as const) {
    const choices: { value: string }[] = list;
    const isOffered = choices.some(({ value }) => value === request[field]);
    // A setting that the model does not have must not be sent, except for the shape, which every request has.
    if (choices.length > 0 ? !isOffered : field !== 'aspect_ratio' && request[field] !== undefined) {
      throw invalid({ [field]: [`這個模型沒有這個${label}。`] });
    }
  }
  return chargeOfMake(site, person, {
    points: seconds * POINT_PRICES.clipSecond,
    tooFewWords: '點數不夠做這部影片。',
    credentialKind: 'credential_kind' in model ? model.credential_kind : undefined,
    credentialId: request.credential_id,
  });
}
