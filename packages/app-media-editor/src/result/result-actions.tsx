/*
 * Draws the row of buttons on one generated picture. `resultActions` decides from the picture
 * which actions are offered and in which order, and each action is then looked up in three tables
 * for its label, icon and handler. Most of the work is passed in by the parent, while editing goes
 * to the editor's own tabs.
 */
import type { ImageResult } from '@velmora/core/media-editor/image-workspace/image-card';
import {
  RESULT_ACTION_WORDS,
  type ResultAction,
  resultActions,
} from '@velmora/core/media-editor/image-workspace/result-actions';
import { useTabActions } from '@velmora/hooks/media-editor/frame/media-editor-context';
import { RESULT_BUTTONS_CLASS, ResultButton } from './result-button';

export interface ResultActionsProps {
  image: ImageResult;
  onPreview(): void;
  onDesignInCurrent(): Promise<void>;
  onDesignInNew(): Promise<void>;
  onKeep(assetId: string): Promise<void>;
  onDownload(): void;
}

const ICONS: Record<ResultAction, string> = {
  preview: 'eye',
  designInCurrent: 'refresh',
  designInNew: 'copyPlus',
  edit: 'pencil',
  keep: 'bookmark',
  download: 'download',
};

/** The buttons on a generated picture. */
export function ResultActions({ image, ...handlers }: ResultActionsProps) {
  const { editImageInEditor } = useTabActions();
  // The handlers hand back what they start, because `ResultButton` waits for a returned promise
  // and ignores presses until it ends.
  const run: Record<ResultAction, () => unknown> = {
    preview: handlers.onPreview,
    designInCurrent: handlers.onDesignInCurrent,
    designInNew: handlers.onDesignInNew,
    edit: () => editImageInEditor(image.image_url),
    // Without an `asset_id` the press does nothing.
    keep: () => image.asset_id && handlers.onKeep(image.asset_id),
    download: handlers.onDownload,
  };
  return (
    <div className={RESULT_BUTTONS_CLASS}>
      {resultActions(image).map((action) => (
        <ResultButton
          key={action}
          label={RESULT_ACTION_WORDS[action]}
          icon={ICONS[action]}
          disappearsWhenDone={action === 'keep'}
          onClick={run[action]}
        />
      ))}
    </div>
  );
}
