import { errorMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import { keepAsset } from '@velmora/core/media-editor/asset/asset-requests';
import { getThemeDefaults } from '@velmora/core/media-editor/image-workspace/card-theme';
import type { GlobalTheme, StyleTheme } from '@velmora/core/media-editor/theme/style-theme';
import type { MediaFileReader } from '@velmora/core/media-file/media-file-reader';
import { atPress } from '@velmora/core/web/press/at-press';
import { cardWithId, type ImageWorkspaceStore } from './image-workspace-store';

/** What `designFromResult` needs. */
export interface DesignWork {
  cards: ImageWorkspaceStore;
  mediaFiles: Pick<MediaFileReader, 'toFile'>;
  now(): number;
  defaultModelId(): string;
  say(words: string, kind: 'error'): void;
}

export type DesignRequest =
  | {
      which: 'current';
      cardId: string;
      imageUrl: string;
      /** Called with the card's prompt if nothing was generated from it. */
      onPromptGone(prompt: string): void;
    }
  | {
      which: 'new';
      imageUrl: string;
      styleThemeId: string;
      themes: readonly StyleTheme[];
      siteWide: readonly GlobalTheme[];
    };

const FAILURE_WORDS = { current: '重新設計失敗', new: '開新工作台失敗' };

/**
 * Puts a generated picture into its own card as the new input, or into a new card. If the picture cannot be read, no
 * card changes.
 */
export async function designFromResult(work: DesignWork, request: DesignRequest): Promise<void> {
  const { cards, mediaFiles, now, defaultModelId, say } = work;
  const press = atPress();
  try {
    const picture = await mediaFiles.toFile(request.imageUrl, `reference-${now()}.png`);
    const { addWorkspace, resetWorkspace, requestScroll } = cards.getState();
    if (request.which === 'new') {
      const { styleThemeId, themes, siteWide } = request;
      const { isGlobal, ...settings } = getThemeDefaults(styleThemeId, themes, siteWide, defaultModelId());
      const content = { styleThemeId, isUsingGlobalTheme: isGlobal, ...settings, localImages: [picture] };
      addWorkspace(content, press.isStillWaiting());
      return;
    }
    // The card has started generating meanwhile. The person pays for that, and its results belong to the current input.
    if (cardWithId(cards.getState(), request.cardId)?.status === 'generating') return;
    const content = { localPrompt: '', localImages: [picture], results: [], error: null };
    const prompt = resetWorkspace(request.cardId, { ...content, status: 'idle' });
    if (press.isStillWaiting()) requestScroll(request.cardId);
    if (prompt) request.onPromptGone(prompt);
  } catch (error) {
    logError(`Failed to design in ${request.which} workspace:`, error);
    say(FAILURE_WORDS[request.which], 'error');
  }
}

/** Makes the asset of a result permanent. */
export async function keepResult(
  { cards, http }: { cards: ImageWorkspaceStore; http: HttpClient },
  cardId: string,
  imageId: string,
  assetId: string,
): Promise<void> {
  const { updateWorkspace } = cards.getState();
  try {
    await keepAsset(http, assetId);
    const results = cardWithId(cards.getState(), cardId)?.results ?? [];
    updateWorkspace(cardId, {
      results: results.map((result) => (result.id === imageId ? { ...result, is_permanent: true } : result)),
    });
  } catch (error) {
    logError('Failed to make asset permanent:', error);
    updateWorkspace(cardId, { error: errorMessage(error, '永久保存失敗') });
  }
}
