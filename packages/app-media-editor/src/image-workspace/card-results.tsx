/*
 * Shows what a card of the workspace has produced: placeholders while a request runs, a hint when
 * there is nothing, and otherwise a grid of pictures. The actions on a picture appear once it has
 * loaded, which `useLoadedImages` records by the id of the result. Designing again goes through
 * `writeInNextCard`, while preview and download only set local state that opens a dialog.
 */
import { useLostWordsToast } from '@velmora/app-shared/toast/use-lost-words-toast';
import { cn } from '@velmora/core/look/cn';
import type { ImageResult } from '@velmora/core/media-editor/image-workspace/image-card';
import { RESULTS_WAITING } from '@velmora/core/media-editor/image-workspace/image-card-words';
import type { DesignRequest } from '@velmora/hooks/media-editor/image-workspace/card-results';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { useCardResults } from '@velmora/hooks/media-editor/image-workspace/use-card-results';
import { useCard } from '@velmora/hooks/media-editor/image-workspace/use-image-cards';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useState } from 'react';
import { writeInNextCard } from '../card/write-in-next-card';
import { DownloadOptionsDialog } from '../download/download-options-dialog';
import { ImagePreviewDialog } from '../preview/image-preview-dialog';
import { GeneratingProgress } from '../result/generating-progress';
import { ResultActions } from '../result/result-actions';
import { NoResults, ResultsHead } from '../result/results-parts';
import { ShimmerOverlay } from '../result/shimmer-overlay';
import { ResultPicture } from './result-picture';

/**
 * One shared array, because `useLoadedImages` compares arrays by identity. A new `[]` at each
 * render would set its state each time and never come to rest.
 */
const NO_RESULTS: readonly ImageResult[] = [];
const GRID_CLASS = 'grid grid-cols-2 gap-2';
/**
 * Used for the placeholders and the pictures alike, so the grid keeps its shape when the results
 * arrive.
 */
const CELL_CLASS =
  'relative flex aspect-square max-h-100 items-center justify-center overflow-hidden rounded-md';

/** The last results of the card. `progress` is that of the running request. */
export function CardResults({ cardId, progress }: { cardId: string; progress: number }) {
  const { imageCards, themes } = useMediaEditor().stores;
  const card = useCard(imageCards, cardId);
  const results = card?.results ?? NO_RESULTS;
  const { isImageLoaded, handleImageLoad } = useLoadedImages(results);
  const { design, keepResult } = useCardResults();
  const designAndWrite = (request: DesignRequest) => writeInNextCard(() => design(request));
  const offerLostWords = useLostWordsToast();
  const [previewed, setPreviewed] = useState<string | null>(null);
  const [download, setDownload] = useState<{ url: string; filename: string } | null>(null);
  // This comes after all hooks, because their number and order must stay the same when the card
  // disappears.
  if (!card) return null;

  const designInCurrent = (imageUrl: string) => {
    // Designing in the same card can empty its prompt. The old words are then offered for copying,
    // so they are not lost.
    const onPromptGone = (words: string) =>
      offerLostWords({ title: '重新設計清空了提示詞', words, copyLabel: '複製原本的提示詞' });
    return designAndWrite({ which: 'current', cardId, imageUrl, onPromptGone });
  };
  const designInNew = (imageUrl: string) => {
    // The themes are read at the press and not during the render, so the request carries the
    // current ones.
    const { themes: own, siteWide } = themes.getState();
    return designAndWrite({ which: 'new', imageUrl, styleThemeId: card.styleThemeId, themes: own, siteWide });
  };

  // During a request the earlier results are hidden, and `generateCount` sets the number of
  // placeholders: 4 give two rows of two. The download dialog stays mounted and is opened by
  // `download`, while the preview is mounted only when a picture was chosen.
  return (
    <>
      <ResultsHead madeAt={results[0]?.timestamp} />
      {card.status === 'generating' ? (
        <div className={GRID_CLASS}>
          {Array.from({ length: card.generateCount }, (_, index) => (
            <div key={index} data-test="waiting-cell" className={CELL_CLASS}>
              <ShimmerOverlay />
              <GeneratingProgress progress={progress} />
            </div>
          ))}
        </div>
      ) : results.length === 0 ? (
        <NoResults icon="image" words={RESULTS_WAITING} />
      ) : (
        <TooltipBox options={{ placement: 'top' }}>
          <div className={GRID_CLASS}>
            {results.map((image, index) => (
              <div
                key={image.id}
                data-test="card-result"
                className={cn('group/result bg-surface', CELL_CLASS)}
              >
                <ResultPicture
                  src={image.image_url}
                  alt={`Generated ${index}`}
                  isLoaded={isImageLoaded(image.id)}
                  onLoad={() => handleImageLoad(image.id)}
                />
                {isImageLoaded(image.id) && (
                  <ResultActions
                    image={image}
                    onPreview={() => setPreviewed(image.image_url)}
                    onDesignInCurrent={() => designInCurrent(image.image_url)}
                    onDesignInNew={() => designInNew(image.image_url)}
                    onKeep={(assetId) => keepResult(cardId, image.id, assetId)}
                    onDownload={() =>
                      setDownload({ url: image.image_url, filename: `generated-${cardId}-${index}.png` })
                    }
                  />
                )}
              </div>
            ))}
          </div>
        </TooltipBox>
      )}
      {previewed !== null && (
        <ImagePreviewDialog
          imageUrl={previewed}
          prompt={card.localPrompt}
          onClose={() => setPreviewed(null)}
        />
      )}
      <DownloadOptionsDialog
        open={download !== null}
        source={{ kind: 'stored', url: download?.url ?? '' }}
        filename={download?.filename ?? ''}
        onClose={() => setDownload(null)}
      />
    </>
  );
}

/**
 * Shared by all cards, so it must not be changed. `handleImageLoad` adds to a copy.
 */
const NONE: ReadonlySet<string> = new Set();

/**
 * Returns which results have loaded their picture. If a result is replaced, for example by 永久保存, it still counts as
 * loaded.
 */
export function useLoadedImages(results: readonly ImageResult[]) {
  // `seen` is the array for which `loaded` was last checked. Both are in one state, so they change
  // together.
  const [{ seen, loaded }, setRecord] = useState({ seen: results, loaded: NONE });
  // Setting the state during the render makes React render again before it shows anything, so old
  // marks do not appear on new pictures. The condition ends this, because `seen` equals `results`
  // the next time.
  if (results !== seen) setRecord({ seen: results, loaded: isNewSet(seen, results) ? NONE : loaded });

  return {
    isImageLoaded: (id: string) => loaded.has(id),
    // Several pictures can load before the next render. Building on the latest record keeps each
    // of their ids.
    handleImageLoad: (id: string) =>
      setRecord((record) => ({ ...record, loaded: new Set(record.loaded).add(id) })),
  };
}

/**
 * Only the first ids are compared. From a, b to a, c the set counts as the same and the marks
 * stay; from a, b to d, e it is new. An emptied list is not new, but whatever follows an empty
 * list is.
 */
const isNewSet = ([before]: readonly ImageResult[], [first]: readonly ImageResult[]) =>
  before === undefined || (first !== undefined && first.id !== before.id);
