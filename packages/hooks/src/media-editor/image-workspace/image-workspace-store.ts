/*
 * Holds the cards of the workspace and the latest request to scroll to one of them. Actions
 * replace the array of cards instead of changing it, and a subscriber compares the new array with
 * the old one to report the count and to follow which input was already used. Pictures still being
 * prepared are kept in the separate `pending` store under a key of the card, so resetting or
 * removing a card must clear them there too. The store also registers with the list of unsaved
 * work, which can then ask whether a card has unused input.
 */
import { generateId } from '@velmora/core/media-editor/generate-id';
import {
  freshCardContent,
  type ImageCard,
  type ImageCardOptions,
  isBlankCard,
} from '@velmora/core/media-editor/image-workspace/image-card';
import type { PicturePick } from '@velmora/core/media-editor/picture-pick';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { unsentEdits, type UnsavedWorkList } from '@velmora/core/workspace/unsaved-work';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createUnusedInput } from '../make/unused-input';
import { cardPicturesKey, type ConvertPicture, pendingFor, type PendingPictures } from './pending-pictures';

export interface ScrollRequest {
  cardId: string;
  /** Increases with each request, so that the list can be scrolled to the same card twice. */
  seq: number;
}

export interface ImageWorkspaceState {
  /** From top to bottom. */
  workspaces: readonly ImageCard[];
  scrollRequest: ScrollRequest | null;

  initializeWorkspaces(): void;
  /** Returns the id of the new card. Unless `scrolls` is false, the list scrolls to it. */
  addWorkspace(options?: ImageCardOptions, scrolls?: boolean): string;
  reuseBlankOrAddWorkspace(options: ImageCardOptions): string;
  updateWorkspace(id: string, updates: Partial<ImageCard>): void;
  /**
   * Updates the card, and drops the pictures that are still being prepared for it. Returns its prompt if nothing was
   * generated from it, or else an empty text.
   */
  resetWorkspace(id: string, updates: Partial<ImageCard>): string;
  /** Returns its prompt if nothing was generated from it, or else an empty text. */
  removeWorkspace(id: string): string;
  receiveLocalImages(
    cardId: string,
    picks: readonly PicturePick[],
    maxImages: number,
    convert: ConvertPicture,
  ): void;
  removeLocalImage(cardId: string, index: number): void;
  requestScroll(id: string): void;
}

export type ImageWorkspaceStore = StoreApi<ImageWorkspaceState>;

export interface ImageWorkspaceParts {
  defaultModelId(): string;
  /** Called with the number of cards whenever it changes. */
  setCount(count: number): void;
  pending: PendingPictures;
  unsavedWork?: Pick<UnsavedWorkList, 'hold'>;
}

/**
 * Returns undefined for an unknown id, which is normal after a card was removed during a longer
 * task.
 */
export const cardWithId = ({ workspaces }: Pick<ImageWorkspaceState, 'workspaces'>, id: string) =>
  workspaces.find((card) => card.id === id);

/** Creates the store with the cards of the 圖像工作台. */
export function createImageWorkspaceStore({
  defaultModelId,
  setCount,
  pending,
  unsavedWork = pageUnsavedWork,
}: ImageWorkspaceParts): ImageWorkspaceStore {
  const store = createStore<ImageWorkspaceState>()((set, get) => {
    // Adds the card at the end without scrolling. The id and the count of 1 come last, so they win
    // over the same fields in the fresh content.
    const append = (options: ImageCardOptions) => {
      const card = { ...freshCardContent(options, defaultModelId()), id: generateId(), generateCount: 1 };
      set({ workspaces: [...get().workspaces, card] });
      return card.id;
    };
    const discardPictures = (id: string) => pending.getState().discard(cardPicturesKey(id));
    // The pictures are left out of the copy, so that just the prompt is judged: unused pictures
    // beside a used prompt give an empty text. `unusedInput` is declared further down, so this
    // must not run while the store is being created.
    const unusedPromptOf = (id: string) => {
      const card = cardWithId(get(), id);
      return card && unusedInput.isIn({ ...card, localImages: [] }) ? card.localPrompt : '';
    };

    return {
      workspaces: [],
      scrollRequest: null,

      initializeWorkspaces() {
        // Does nothing if there is a card, so it can be called after each reading of the themes.
        if (get().workspaces.length === 0) append({});
      },
      addWorkspace(options = {}, scrolls = true) {
        const id = append(options);
        if (scrolls) get().requestScroll(id);
        return id;
      },
      reuseBlankOrAddWorkspace(options) {
        // The card is reused if it is the sole one, is blank and has no pictures in preparation.
        // Such pictures would otherwise land in the new content.
        const [card, ...others] = get().workspaces;
        const isBlank =
          card !== undefined &&
          others.length === 0 &&
          isBlankCard(card) &&
          pendingFor(pending.getState(), cardPicturesKey(card.id)).length === 0;
        if (!isBlank) return get().addWorkspace(options);
        get().updateWorkspace(card.id, freshCardContent(options, defaultModelId()));
        get().requestScroll(card.id);
        return card.id;
      },
      updateWorkspace(id, updates) {
        // An unknown id leaves the state untouched, so late results for a removed card neither
        // bring it back nor notify subscribers.
        if (!cardWithId(get(), id)) return;
        set({
          workspaces: get().workspaces.map((card) => (card.id === id ? { ...card, ...updates } : card)),
        });
      },
      resetWorkspace(id, updates) {
        // The prompt is read first, because the update may overwrite it. The pictures in
        // preparation are dropped before the new content is set, so that they are not added to it.
        const prompt = unusedPromptOf(id);
        discardPictures(id);
        get().updateWorkspace(id, updates);
        return prompt;
      },
      removeWorkspace(id) {
        // Must be read before the card is filtered out, or the prompt would not be found and would
        // be lost without notice.
        const prompt = unusedPromptOf(id);
        discardPictures(id);
        set({ workspaces: get().workspaces.filter((card) => card.id !== id) });
        return prompt;
      },
      receiveLocalImages(cardId, picks, maxImages, convert) {
        // Reads the card when the pictures arrive, so changes made meanwhile are kept. Earlier
        // pictures have priority: with 3 in the card, 2 arriving and a limit of 4, the last one is
        // dropped.
        const add = (pictures: File[]) => {
          const current = cardWithId(get(), cardId)?.localImages ?? [];
          get().updateWorkspace(cardId, { localImages: [...current, ...pictures].slice(0, maxImages) });
        };
        pending.getState().receive(cardPicturesKey(cardId), picks, add, convert);
      },
      removeLocalImage(cardId, index) {
        const current = cardWithId(get(), cardId)?.localImages ?? [];
        get().updateWorkspace(cardId, { localImages: current.filter((_, at) => at !== index) });
      },
      requestScroll(id) {
        // The first request has number 1. A repeated request for the same card gets the next
        // number, so subscribers see a change.
        set({ scrollRequest: { cardId: id, seq: (get().scrollRequest?.seq ?? 0) + 1 } });
      },
    };
  });

  // Names what counts as input of a card: its prompt and its pictures. Other settings, such as the
  // ratio, are not unsaved work.
  const unusedInput = createUnusedInput<ImageCard>(({ localPrompt, localImages }) => [
    localPrompt,
    localImages,
  ]);
  // Runs after each change of the store. Editing a card keeps the length, so the count is reported
  // just when cards were added or removed, and not for the empty list at the start.
  store.subscribe(({ workspaces }, before) => {
    unusedInput.follow(workspaces, before.workspaces);
    if (workspaces.length !== before.workspaces.length) setCount(workspaces.length);
  });
  // A function is passed, so the cards are examined when the question is asked, not now.
  unsavedWork.hold(unsentEdits(() => store.getState().workspaces.some(unusedInput.isIn)));
  return store;
}
