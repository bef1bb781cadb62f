import { call } from '../../http/endpoint';
import { errorMessage, wordsWithoutResponse } from '../../http/failure-lines';
import type { HttpClient } from '../../http/http-client';
import { AssetUploadRefusal, failureOf, isNetworkFailure } from '../../http/request-failures';
import { createRetryPauses } from '../../http/retry-pauses';
import type { FileUpload, NamedBlob } from '../../platform/platform-interfaces';
import { type Asset, type AssetKind, toAsset } from './asset';
import { assetEndpoints } from './asset-endpoints';
import { mostBytesFor, tooLargeWordsFor } from './asset-upload-limits';

/** The statuses for an invalid field and for an exceeded limit. Only their messages are meant for the person. */
export const REFUSAL_STATUSES: readonly number[] = [422, 429];

export interface UploadWatch {
  /** Called with a whole percentage. */
  onProgress?(percent: number): void;
  signal?: AbortSignal;
}

export interface SendAssetOptions extends UploadWatch {
  kind: AssetKind;
  permanent: boolean;
  name: string;
  prompt?: string;
}

/**
 * Uploads a file and returns the new asset. Every upload of an asset uses this function. The content is sent directly
 * to the storage:
 *
 *     start   site     returns an upload address for this file
 *     PUT     storage  receives the content; sent again if the connection was lost for a moment
 *     finish  site     makes the asset; if repeated, it returns the same one
 */
export async function sendAsset(
  http: HttpClient,
  fileUpload: FileUpload,
  file: Blob,
  { kind, permanent, name, prompt, onProgress, signal }: SendAssetOptions,
): Promise<Asset> {
  if (file.size > mostBytesFor(kind)) throw new AssetUploadRefusal(tooLargeWordsFor(kind));

  const body = { name, size: file.size, kind, is_permanent: permanent, ...(prompt && { prompt }) };
  const { id, ...address } = (await call(http, assetEndpoints.startUpload, { body, signal })).data;

  const pauses = createRetryPauses({ timers: http.timers, connection: http.connection, signal });
  for (let isStored = false; !isStored;) {
    onProgress?.(0);
    try {
      await fileUpload.send(address, file, {
        signal,
        onProgress: (sent, total) => onProgress?.(percentOf(sent, total)),
      });
      isStored = true;
    } catch (error) {
      if (isNetworkFailure(error) && (await pauses.next())) continue;
      signal?.throwIfAborted();
      throw error;
    }
  }

  return toAsset((await call(http, assetEndpoints.finishUpload, { params: { id }, signal })).data);
}

/** The data that a page or the body of a row stores for an uploaded file. */
export interface BodyUpload {
  url: string;
  name: string;
  size: number;
  mime: string | null;
}

export async function sendBodyUpload(
  http: HttpClient,
  fileUpload: FileUpload,
  file: NamedBlob,
  kind: AssetKind,
  watch: UploadWatch = {},
): Promise<BodyUpload> {
  const asset = await sendAsset(http, fileUpload, file, { ...watch, kind, permanent: true, name: file.name });
  return {
    url: asset.original_url ?? '',
    name: asset.name ?? file.name,
    size: asset.size ?? file.size,
    mime: asset.mime_type || file.type || null,
  };
}

export interface NewPictureAsset extends UploadWatch {
  /** Must already be prepared for the upload. */
  picture: Blob;
  prompt?: string;
  isPermanent?: boolean;
  now?: () => number;
}

export function createAsset(
  http: HttpClient,
  fileUpload: FileUpload,
  { picture, isPermanent = true, now = Date.now, ...rest }: NewPictureAsset,
): Promise<Asset> {
  const name = assetUploadName(picture.type, now());
  return sendAsset(http, fileUpload, picture, { ...rest, kind: 'image', permanent: isPermanent, name });
}

/** Saves a picture from the image editor as an asset. `image` is base64, with or without a `data:` prefix. */
export async function createAssetFromPicture(
  http: HttpClient,
  fileUpload: FileUpload,
  { image, ...rest }: { image: string; prompt?: string; isPermanent?: boolean },
): Promise<Asset> {
  const time = Date.now();
  const picture = dataUrlToFile(image, `asset-${time}`);
  return createAsset(http, fileUpload, { ...rest, picture, now: () => time });
}

/** Uploads a PDF or AI file unchanged. The site recognises it by its name, and stores an SVG made from it. */
export function uploadAssetFile(
  http: HttpClient,
  fileUpload: FileUpload,
  file: NamedBlob,
  options: { permanent: boolean } & UploadWatch,
): Promise<Asset> {
  return sendAsset(http, fileUpload, file, { ...options, kind: 'image', name: file.name });
}

/**
 * The message for the person if an upload was refused, if the device was offline, or if nobody knows whether it succeeded.
 * Otherwise null.
 */
export function uploadRefusalWords(error: unknown): string | null {
  if (error instanceof Object && 'words' in error && typeof error.words === 'string') return error.words;
  const words = wordsWithoutResponse(error);
  if (words !== null) return words;
  const status = failureOf(error)?.status;
  return (status !== undefined && REFUSAL_STATUSES.includes(status) && errorMessage(error, '')) || null;
}

export function assetUploadName(type: string, now: number): string {
  return `asset-${now}.${extensionOf(type)}`;
}

/** A text without a `data:` prefix is treated as a PNG in base64. */
export function dataUrlToFile(dataUrl: string, name: string): File {
  const [, type = 'image/png', payload = dataUrl] = /^data:([^;]*);base64,(.*)$/s.exec(dataUrl) ?? [];
  const text = atob(payload);
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at += 1) bytes[at] = text.charCodeAt(at);
  return new File([bytes], `${name}.${extensionOf(type)}`, { type });
}

function extensionOf(type: string): string {
  const subtype = type.split('/')[1] || 'png';
  return subtype === 'jpeg' ? 'jpg' : subtype;
}

function percentOf(sent: number, total: number): number {
  return total > 0 ? Math.min(100, Math.floor((sent * 100) / total)) : 0;
}
