import { generateId } from '@velmora/core/media-editor/generate-id';
import {
  defaultVideoModelId,
  videoModelById,
  type VideoModel,
} from '@velmora/core/media-editor/media-models';
import {
  settingsKeptFor,
  newVideoCard,
  type VideoCard,
} from '@velmora/core/media-editor/video-workspace/video-card';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { unsentEdits } from '@velmora/core/workspace/unsaved-work';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createUnusedInput } from '../make/unused-input';
import type { ScrollRequest } from '../image-workspace/image-workspace-store';

export interface VideoWorkspaceState {
  /** From top to bottom. */
  cards: readonly VideoCard[];
  scrollRequest: ScrollRequest | null;

  /** Adds a card if there is none. */
  initialize(models: readonly VideoModel[]): void;
  /** Returns the id of the new card, to which the list scrolls. */
  add(models: readonly VideoModel[]): string;
  update(id: string, changes: Partial<VideoCard>): void;
  /** Returns its prompt if nothing was generated from it, or else an empty text. */
  remove(id: string): string;
  /**
   * Other modes need other files, so the frames and the reference clips are cleared. Does nothing if `mode` is null.
   */
  selectMode(id: string, mode: string | null): void;
  selectModel(id: string, modelId: string | null, models: readonly VideoModel[]): void;
  addClips(id: string, clips: readonly File[], maxVideos: number): void;
  removeClip(id: string, index: number): void;
  removeFirstFrame(id: string, index: number): void;
  removeLastFrame(id: string): void;
  /** Called when the asset of a clip has become permanent. */
  markKept(cardId: string, clipId: string): void;
  requestScroll(id: string): void;
}

export type VideoWorkspaceStore = StoreApi<VideoWorkspaceState>;

export interface VideoWorkspaceParts {
  /** Called with the number of cards whenever it changes. */
  setCount(count: number): void;
}

export const videoCardWithId = ({ cards }: Pick<VideoWorkspaceState, 'cards'>, id: string) =>
  cards.find((card) => card.id === id);

/** Creates the store with the cards of the 影像工作台. */
export function createVideoWorkspaceStore({ setCount }: VideoWorkspaceParts): VideoWorkspaceStore {
  const store = createStore<VideoWorkspaceState>()((set, get) => {
    const append = (models: readonly VideoModel[]) => {
      const card = newVideoCard(generateId(), defaultVideoModelId(models));
      set({ cards: [...get().cards, card] });
      return card.id;
    };
    const change = (id: string, changesOf: (card: VideoCard) => Partial<VideoCard>) => {
      if (!videoCardWithId(get(), id)) return;
      set({ cards: get().cards.map((card) => (card.id === id ? { ...card, ...changesOf(card) } : card)) });
    };

    return {
      cards: [],
      scrollRequest: null,

      initialize(models) {
        if (get().cards.length === 0) append(models);
      },
      add(models) {
        const id = append(models);
        get().requestScroll(id);
        return id;
      },
      update: (id, changes) => change(id, () => changes),
      remove(id) {
        const card = videoCardWithId(get(), id);
        if (!card) return '';
        set({ cards: get().cards.filter((each) => each !== card) });
        const ofPrompt = { ...card, localImages: [], localLastFrameImage: null, localVideos: [] };
        return unusedInput.isIn(ofPrompt) ? card.localPrompt : '';
      },
      selectMode(id, mode) {
        if (mode !== null) {
          change(id, () => ({ mode, localImages: [], localLastFrameImage: null, localVideos: [] }));
        }
      },
      selectModel(id, modelId, models) {
        if (modelId === null) return;
        change(id, (card) => ({ model: modelId, ...settingsKeptFor(videoModelById(models, modelId), card) }));
      },
      addClips: (id, clips, maxVideos) =>
        change(id, ({ localVideos }) => {
          const room = Math.max(0, maxVideos - localVideos.length);
          return { localVideos: [...localVideos, ...clips.slice(0, room)] };
        }),
      removeClip: (id, index) =>
        change(id, ({ localVideos }) => ({ localVideos: localVideos.filter((_, at) => at !== index) })),
      removeFirstFrame: (id, index) =>
        change(id, ({ localImages }) => ({ localImages: localImages.filter((_, at) => at !== index) })),
      removeLastFrame: (id) => change(id, () => ({ localLastFrameImage: null })),
      markKept: (cardId, clipId) =>
        change(cardId, ({ results }) => ({
          results: results.map((clip) => (clip.id === clipId ? { ...clip, is_permanent: true } : clip)),
        })),
      requestScroll: (id) => set({ scrollRequest: { cardId: id, seq: (get().scrollRequest?.seq ?? 0) + 1 } }),
    };
  });

  const unusedInput = createUnusedInput<VideoCard>((card) => [
    card.localPrompt,
    card.localImages,
    card.localLastFrameImage,
    card.localVideos,
  ]);
  store.subscribe(({ cards }, before) => {
    unusedInput.follow(cards, before.cards);
    if (cards.length !== before.cards.length) setCount(cards.length);
  });
  pageUnsavedWork.hold(unsentEdits(() => store.getState().cards.some(unusedInput.isIn)));
  return store;
}
