/*
 * Converts, shrinks and redraws pictures in the browser. Pictures for upload, for reference and
 * for download go through `shrink` if they can not be used as they are; it adds the worker
 * settings and calls `compress`. By default, that is `compressInBrowser`, which loads the library
 * on demand and sends PNG output through `compressPng`. Plain blobs are first made into named
 * files, which the converter and the compressor expect.
 */
import type { Options } from 'browser-image-compression';
import compressorScript from 'browser-image-compression/dist/browser-image-compression.js?url';
import {
  DOWNLOAD_COMPRESSION,
  keepsSvgAsIs,
  MAKE_MAX_DIMENSION,
  MAKE_QUALITY,
  takesUploadAsIs,
  UPLOAD_INITIAL_QUALITY,
  UPLOAD_MAX_DIMENSION,
  UPLOAD_MAX_MEGABYTES,
} from '../../media-editor/media-file-kinds';
import type { NamedBlob, PictureTurn, PictureWork } from '../../platform/platform-interfaces';
import { compressPng } from './compress-png';
import { convertHeicToJpeg } from './convert-heic-to-jpeg';
import { dataUrlOf } from './data-url-of';
import { firstFrameOf } from './first-frame-of';
import { redrawPicture } from './redraw-picture';

export type PictureCompressionSettings = Pick<
  Options,
  'maxSizeMB' | 'maxWidthOrHeight' | 'initialQuality' | 'fileType' | 'useWebWorker' | 'libURL'
>;

/**
 * A part that is left out uses the browser's own means. The settings that `compress` receives
 * already contain the worker options.
 */
export interface PictureWorkParts {
  compress?: (file: File, settings: PictureCompressionSettings) => Promise<File>;
  convertHeic?: (file: File, turn?: PictureTurn) => Promise<File>;
  pageAddress?: () => string;
}

export function createBrowserPictureWork({
  compress = compressInBrowser,
  convertHeic = convertHeicToJpeg,
  pageAddress = () => location.href,
}: PictureWorkParts = {}): PictureWork {
  // The worker options come after the spread, so they win over the same options in `settings`.
  const shrink = (picture: File, settings: PictureCompressionSettings) =>
    compress(picture, {
      ...settings,
      useWebWorker: true,
      // The worker needs an absolute address, and the security policy blocks the default one.
      libURL: new URL(compressorScript, pageAddress()).href,
    });

  return {
    convertHeic: (picture, turn) => convertHeic(fileOf(picture), turn),

    async prepareForUpload(picture, turn) {
      // The conversion comes first, so that the check and the compressor below see the converted
      // file. Of `turn`, only `background` is passed on.
      const file = await convertHeic(fileOf(picture), { background: turn?.background === true });
      if (takesUploadAsIs(file)) return file;
      return shrink(file, {
        maxSizeMB: UPLOAD_MAX_MEGABYTES,
        maxWidthOrHeight: UPLOAD_MAX_DIMENSION,
        initialQuality: UPLOAD_INITIAL_QUALITY,
      });
    },

    async toReferenceDataUrl(picture) {
      // This check must come before `shrink`, which would turn the drawing into a JPEG.
      if (keepsSvgAsIs(picture)) return dataUrlOf(picture);
      const jpeg = await shrink(fileOf(picture), {
        maxWidthOrHeight: MAKE_MAX_DIMENSION,
        initialQuality: MAKE_QUALITY,
        fileType: 'image/jpeg',
      });
      return dataUrlOf(jpeg);
    },

    firstFrameOf,

    async convertForDownload(picture, options = {}) {
      const canvas = await redrawPicture(picture, options);
      const type = options.format === 'jpeg' ? 'image/jpeg' : 'image/png';
      const { maxSizeMB, quality } = DOWNLOAD_COMPRESSION[options.compressionLevel ?? 'high'];
      // The canvas is written at full quality, so that a lower `quality` is applied only once, by
      // the compressor.
      const drawn = await blobOf(canvas, type);
      // Even at full quality, the compressor would reduce a PNG to 4096 colours, and would need more than a minute for
      // a large one.
      if (quality === 1 && drawn.size <= maxSizeMB * 1024 * 1024) return drawn;
      // The limit is the canvas's own longest side, so it does not make the picture smaller by
      // itself. For a PNG that is still too large, `compressPng` lowers it.
      return shrink(new File([drawn], 'picture', { type }), {
        maxSizeMB,
        maxWidthOrHeight: Math.max(canvas.width, canvas.height),
        initialQuality: quality,
        fileType: type,
      });
    },
  };
}

async function compressInBrowser(file: File, settings: PictureCompressionSettings): Promise<File> {
  const { default: compress } = await import('browser-image-compression');
  // The compressor returns a `Blob` with a name, which a form would send as "blob".
  const compressed = async (options: Options) => fileOf(await compress(file, options));
  // The type of the result counts, not that of the source: a PNG that becomes a JPEG for
  // `toReferenceDataUrl` does not need `compressPng`.
  const isPng = (settings.fileType ?? file.type) === 'image/png';
  // `compressPng` may call `compressed` several times. Each call starts from the original `file`,
  // so losses do not add up.
  return isPng ? compressPng(file, settings, compressed) : compressed(settings);
}

/**
 * A `File` is returned as the same object; another blob is wrapped with its own name and type.
 */
function fileOf(picture: NamedBlob): File {
  return picture instanceof File ? picture : new File([picture], picture.name, { type: picture.type });
}

function blobOf(canvas: HTMLCanvasElement, type: string): Promise<Blob> {
  return new Promise((resolve, reject) => {
    // `toBlob` reports a failure as null, which becomes a rejection here. The quality of 1 has no
    // effect on a PNG, which is lossless.
    canvas.toBlob((blob) => (blob ? resolve(blob) : reject(new Error('Failed to create blob'))), type, 1);
  });
}
