/*
 * Shows what a card has generated: a progress cell while a request runs, a note if there are no
 * clips, or else the list of clips with their buttons. Pictures for the list are made in the
 * browser by reading each clip's file and taking its first frame, and addresses for which this
 * fails are remembered. Viewing sets the address of the previewed clip, which opens the dialog.
 * Saving and downloading are handed to helpers, with the card's id to find or name the clip.
 */
import { cn } from '@velmora/core/look/cn';
import { clipFileName, clipThumbnailLabel } from '@velmora/core/media-editor/video-workspace/clip-words';
import type { VideoCard, VideoClip } from '@velmora/core/media-editor/video-workspace/video-card';
import {
  DOWNLOAD_CLIP_LABEL,
  NO_CLIPS_YET,
  NO_THUMBNAIL,
  THUMBNAIL_LOADING,
  VIEW_CLIP_LABEL,
} from '@velmora/core/media-editor/video-workspace/video-card-words';
import { useClipDownload } from '@velmora/hooks/media-editor/download/use-clip-download';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { keepClip } from '@velmora/hooks/media-editor/video-workspace/keep-clip';
import { useClipThumbnails } from '@velmora/hooks/media-editor/video-workspace/use-clip-thumbnails';
import { useMediaFiles } from '@velmora/hooks/media-file/use-media-files';
import { usePictureWork } from '@velmora/hooks/platform/platform-context';
import { Icon } from '@velmora/ui/button/icon';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useState } from 'react';
import { VideoPreviewDialog } from '../preview/video-preview-dialog';
import { GeneratingProgress } from '../result/generating-progress';
import { RESULT_BUTTONS_CLASS, ResultButton } from '../result/result-button';
import { NoResults, ResultsHead } from '../result/results-parts';
import { ShimmerOverlay } from '../result/shimmer-overlay';

/**
 * Declared outside the component, so that the tooltip box gets the same object on each render.
 */
const TIP_OPTIONS = { placement: 'top' } as const;

/** The last clips of the card. `progress` is that of the running request. */
export function VideoResults({ card, progress }: { card: VideoCard; progress: number }) {
  // The status is checked before the results, so earlier clips are hidden while a new request
  // runs. The head still shows the time of the first result, or gets undefined if the list is
  // empty.
  const { results, status } = card;
  const mediaFiles = useMediaFiles();
  const { firstFrameOf } = usePictureWork();
  /** The addresses of clips that have no readable picture. */
  const [unreadable, setUnreadable] = useState<ReadonlySet<string>>(new Set());
  // The loader works on a clip's address, whereas the finished pictures are looked up by the
  // clip's id.
  const thumbnails = useClipThumbnails(results, async (url) => {
    try {
      // The outer `await` matters: if the promise were returned without it, a failure of
      // `firstFrameOf` would bypass the catch, and the clip would pulse as loading for good.
      return await firstFrameOf(await mediaFiles.read(url));
    } catch (error) {
      // A copy is made because React ignores a state update that returns the same object. The
      // updater form keeps both addresses when two clips fail before the next render.
      setUnreadable((urls) => new Set(urls).add(url));
      // Thrown again so that the thumbnail hook sees a failure too, and not a picture that is
      // undefined.
      throw error;
    }
  });
  // The address itself is kept, not an index, so the preview stays on its clip when the list
  // changes. The dialog is rendered outside the status branches and therefore also stays open when
  // a new request starts.
  const [previewed, setPreviewed] = useState<string | null>(null);

  return (
    <>
      <ResultsHead madeAt={results[0]?.timestamp} />
      {status === 'generating' ? (
        <ClipProgress progress={progress} />
      ) : results.length === 0 ? (
        <NoClips />
      ) : (
        <TooltipBox options={TIP_OPTIONS}>
          <div className="flex flex-col gap-2">
            {results.map((clip, index) => (
              <div
                key={clip.id}
                data-test="card-result"
                className="group/result relative overflow-hidden rounded-md bg-surface"
              >
                <ClipPicture
                  src={thumbnails.get(clip.id)}
                  alt={clipThumbnailLabel(index)}
                  isUnreadable={unreadable.has(clip.url)}
                />
                <ClipActions
                  cardId={card.id}
                  clip={clip}
                  index={index}
                  onPreview={() => setPreviewed(clip.url)}
                />
              </div>
            ))}
          </div>
        </TooltipBox>
      )}
      {previewed !== null && (
        <VideoPreviewDialog
          videoUrl={previewed}
          prompt={card.localPrompt}
          onClose={() => setPreviewed(null)}
        />
      )}
    </>
  );
}

const ClipProgress = ({ progress }: { progress: number }) => (
  <div data-test="waiting-cell" className="relative aspect-video overflow-hidden rounded-md">
    <ShimmerOverlay />
    <GeneratingProgress progress={progress} />
  </div>
);

const NoClips = () => <NoResults icon="film" words={NO_CLIPS_YET} />;

interface ClipPictureProps {
  src: string | undefined;
  alt: string;
  isUnreadable: boolean;
}

/**
 * A missing `src` has two meanings, which `isUnreadable` tells apart: either the picture is still
 * being made and the icon pulses, or it has failed and the icon stands still with other words.
 */
function ClipPicture({ src, alt, isUnreadable }: ClipPictureProps) {
  if (src === undefined) {
    return (
      <div className="flex aspect-video flex-col items-center justify-center gap-2 text-muted">
        <Icon name="film" className={cn('text-2xl', !isUnreadable && 'animate-pulse')} />
        {isUnreadable ? NO_THUMBNAIL : THUMBNAIL_LOADING}
      </div>
    );
  }
  return (
    <>
      <img src={src} alt={alt} className="max-h-100 w-full object-contain" />
      <div className="pointer-events-none absolute inset-0 rounded-md border border-ink/10" />
    </>
  );
}

interface ClipActionsProps {
  cardId: string;
  clip: VideoClip;
  index: number;
  onPreview(): void;
}

/** The buttons are shown before the clip's picture has loaded, because that may never happen. */
function ClipActions({ cardId, clip, index, onPreview }: ClipActionsProps) {
  const { http, videoCards: store, notify } = useMediaEditor().stores;
  const download = useClipDownload();
  // Saving needs an asset id and makes sense only once. A clip with an id that is not permanent
  // yet has three buttons; one with a null id, or one already permanent, has just view and
  // download.
  const { id, url, asset_id: assetId, is_permanent: isPermanent } = clip;
  return (
    <div className={RESULT_BUTTONS_CLASS}>
      <ResultButton label={VIEW_CLIP_LABEL} icon="eye" onClick={onPreview} />
      {assetId !== null && !isPermanent && (
        <ResultButton
          label="永久保存"
          icon="bookmark"
          disappearsWhenDone
          onClick={() => keepClip({ http, store, notify }, cardId, id, assetId)}
        />
      )}
      <ResultButton
        label={DOWNLOAD_CLIP_LABEL}
        icon="download"
        onClick={() => download(url, clipFileName(cardId, index))}
      />
    </div>
  );
}
